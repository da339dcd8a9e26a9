import { mensagemDeErro } from '@/sessao/erros/frases'

interface GravacaoRecusada {
  /** Completa "O servidor recusou …": "salvar a empresa". */
  oQue: string
  colecao: string
  doc?: string | null
  antes: object | null
  depois: object
}

/** A frase para uma gravação que falhou numa coleção em que o contador mantém campos. */
export const recusaDaTrava = (erro: unknown, { oQue }: GravacaoRecusada): string => mensagemDeErro(erro, oQue)
