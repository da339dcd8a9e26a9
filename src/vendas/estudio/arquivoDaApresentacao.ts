/** O PDF leva o nome da apresentação, só com letras sem acento, números e hífens. */
export const nomeDoPdf = (apresentacao: string): string =>
  `${apresentacao.replace(/[^a-z\d-]+/gi, '-').toLowerCase() || 'apresentacao'}.pdf`
