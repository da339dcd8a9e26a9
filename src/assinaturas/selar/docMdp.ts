/** O que ainda se pode fazer ao documento lacrado sem que os leitores de PDF deem o lacre por quebrado. */
export const DOC_MDP = {
  livre: { rotulo: 'Qualquer mudança, e o leitor avisa que houve', nivel: null },
  assinaturas: { rotulo: 'Só outras assinaturas', nivel: 2 },
  nada: { rotulo: 'Nenhuma mudança', nivel: 1 },
} as const

export type DocMdp = keyof typeof DOC_MDP
/** O número com que o PDF o diz. */
export type NivelDoDocMdp = (typeof DOC_MDP)[DocMdp]['nivel']

export const docMdpValido = (valor: unknown): DocMdp =>
  Object.hasOwn(DOC_MDP, String(valor)) ? (valor as DocMdp) : 'livre'
