import { noServidor } from '@nuvem/cliente/funcoes'
import { orgIdAtual } from '@/sessao/ambiente'
import type { RespostaDosPrazos } from './tiposDePrazo'

/** Os prazos do departamento pessoal, apurados agora pelo servidor. */
export async function prazosDoDp(): Promise<RespostaDosPrazos> {
  const chamar = noServidor<typeof import('../servidor/prazosDoDp.funcao')>('prazosDoDp')
  return chamar({ orgId: orgIdAtual })
}
