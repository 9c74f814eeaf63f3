<?xml version="1.0" encoding="UTF-8"?>
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform" xmlns:c="urn:columns"
                exclude-result-prefixes="c">
  <xsl:import href="Common.xsl"/>

  <!-- Who types a traverse knows the short forms; who gets the report doesn't. -->
  <c:words>
    <c:word short="TR">Traverse</c:word>
    <c:word short="SS">Sideshot</c:word>
    <c:word short="ST">Straight</c:word>
    <c:word short="TA">Tangent</c:word>
    <c:word short="CP">Center point</c:word>
    <c:word short="CH">Chord</c:word>
    <c:word short="DI">Distance</c:word>
    <c:word short="AL">Arc length</c:word>
    <c:word short="RA">Radius</c:word>
    <c:word short="DE">Delta angle</c:word>
    <c:word short="HDE">Half delta angle</c:word>
  </c:words>
  <xsl:variable name="words" select="document('')/*/c:words/c:word"/>
  <xsl:template match="Type|DirAngle|CP1|CP2" mode="value">
    <xsl:variable name="word" select="$words[@short = current()]"/>
    <xsl:value-of select="$word"/>
    <xsl:if test="not($word)"><xsl:value-of select="."/></xsl:if>
  </xsl:template>

  <!-- Straight legs have no side. -->
  <xsl:template match="Measurements" mode="content">
    <xsl:call-template name="table">
      <xsl:with-param name="rows" select="*"/>
      <xsl:with-param name="without"><xsl:if test="not(*/CP2[text()])">|Solution|</xsl:if></xsl:with-param>
    </xsl:call-template>
  </xsl:template>
  <xsl:template match="Solution[not(../CP2[text()])]" mode="value"/>
</xsl:stylesheet>
