/*
 * Turns one nested table of Lucide components into a flat icon list and a list of category names.
 * The outer key is the category and the inner key becomes the displayed name, so a new icon takes
 * one import and one entry.
 */
import { Church, Cross, BookOpen, BookOpenText, BookHeart, Scroll, Flame, Bird, Fish, Crown, HandHeart, HeartHandshake, Wine, Wheat, Grape, Bell, Anchor, Sparkle, Infinity as InfinityIcon, KeyRound, Sun, Sunrise, Sunset, Moon, Star, Cloud, CloudRain, Rainbow, Snowflake, Wind, Droplet, Mountain, MountainSnow, TreePine, TreeDeciduous, Leaf, Sprout, Flower, Flower2, Feather, Earth, Trophy, Medal, Award, Volleyball, Bike, Dumbbell, Goal, Target, Flag, Timer, Footprints, Tent, Sailboat, ArrowRight, ArrowLeft, ArrowUp, ArrowDown, Check, Plus, Info, CircleQuestionMark, Calendar, Clock, MapPin, Mail, Phone, Smartphone, Globe, Wifi, Play, MessageCircle, Quote, Heart, HeartPulse, Activity, Stethoscope, Bandage, Hospital, Accessibility, Baby, Apple, Brain, Ear, Eye, Music, MicVocal, Guitar, Piano, Drum, Users, House, Gift, Cake, PartyPopper, Coffee, Utensils, GraduationCap, Lightbulb, Megaphone, Camera, Bus, Compass, type LucideIcon } from 'lucide-react';

/**
 * A shorthand key takes the import's name, while a written one gives another label, such as
 * `Bible` for `BookOpenText`. For display, each capital after the first letter becomes a space and
 * a small letter: `HeartPulse` reads "Heart pulse". The names serve as React keys where all
 * categories are shown together, so a key must be unique across the whole table.
 */
const GLYPHS: Record<string, Record<string, LucideIcon>> = {
  Faith: { Church, Cross, BookOpen, Bible: BookOpenText, BookHeart, Scroll, Flame, Bird, Fish, Crown, HandHeart, HeartHandshake, Wine, Wheat, Grape, Bell, Anchor, Sparkle, Infinity: InfinityIcon, Key: KeyRound },
  Nature: { Sun, Sunrise, Sunset, Moon, Star, Cloud, CloudRain, Rainbow, Snowflake, Wind, Droplet, Mountain, MountainSnow, TreePine, TreeDeciduous, Leaf, Sprout, Flower, Tulip: Flower2, Feather, Earth },
  Sports: { Trophy, Medal, Award, Volleyball, Bike, Dumbbell, Goal, Target, Flag, Timer, Footprints, Tent, Sailboat },
  UI: { ArrowRight, ArrowLeft, ArrowUp, ArrowDown, Check, Plus, Info, Question: CircleQuestionMark, Calendar, Clock, MapPin, Mail, Phone, Smartphone, Globe, Wifi, Play, MessageCircle, Quote },
  Health: { Heart, HeartPulse, Activity, Stethoscope, Bandage, Hospital, Accessibility, Baby, Apple, Brain, Ear, Eye },
  Misc: { Music, Microphone: MicVocal, Guitar, Piano, Drum, Users, House, Gift, Cake, PartyPopper, Coffee, Utensils, GraduationCap, Lightbulb, Megaphone, Camera, Bus, Compass },
};

/**
 * Must not also be a category in `GLYPHS`, or it would be listed twice and could not be filtered
 * on its own.
 */
export const ALL_ICONS = 'All';
/**
 * The categories follow the order of the table, after the entry for all icons.
 */
export const ICON_CATEGORIES = [ALL_ICONS, ...Object.keys(GLYPHS)];

/** The icons that a design can use. */
export const ICONS = Object.entries(GLYPHS).flatMap(([category, glyphs]) =>
  Object.entries(glyphs).map(([id, glyph]) => ({
    name: id.replace(/\B[A-Z]/g, (initial) => ` ${initial.toLowerCase()}`),
    category,
    glyph,
  })),
);
