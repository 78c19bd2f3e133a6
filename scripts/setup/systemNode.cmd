@"%npm_node_execpath%" %*
