import { noServidor } from '@nuvem/cliente/funcoes'

/** Até onde fica fechado e o que estava pendente, quem diz é o servidor. */
export const registrarAcaoDoMes =
  noServidor<typeof import('../servidor/acaoDoMesDeFaturamento.funcao')>('acaoDoMesDeFaturamento')
