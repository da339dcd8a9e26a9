const parenteses = (texto: string): string => texto.replace(/[\\()]/g, '\\$&')

/** Uma folha A4 com estas linhas: o bastante para um papel de exemplo se abrir e se ler. */
export function pdfDeExemplo(linhas: readonly string[]): Uint8Array {
  const texto = linhas.map(linha => `(${parenteses(linha)}) Tj T*`).join('\n')
  const desenho = `BT /F1 16 Tf 28 TL 60 760 Td\n${texto}\nET`
  const objetos = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${desenho.length} >>\nstream\n${desenho}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  ]
  return pdfComObjetos(objetos)
}

/** O primeiro é o catálogo; o que há de binário vai com um byte em cada letra. */
export function pdfComObjetos(objetos: readonly string[]): Uint8Array {
  let pdf = '%PDF-1.4\n'
  const lugares = objetos.map((objeto, i) => {
    const lugar = pdf.length
    pdf += `${i + 1} 0 obj\n${objeto}\nendobj\n`
    return `${String(lugar).padStart(10, '0')} 00000 n \n`
  })
  const tabela = `xref\n0 ${objetos.length + 1}\n0000000000 65535 f \n${lugares.join('')}`
  const fim = `trailer\n<< /Size ${objetos.length + 1} /Root 1 0 R >>\nstartxref\n${pdf.length}\n%%EOF\n`
  return Buffer.from(pdf + tabela + fim, 'latin1')
}
