<?xml version="1.0" encoding="UTF-8"?>
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:import href="Common.xsl"/>

  <!-- It comes with all its digits. -->
  <xsl:template match="ProportionFactor" mode="value"><xsl:value-of select="substring(., 1, 8)"/></xsl:template>
</xsl:stylesheet>
