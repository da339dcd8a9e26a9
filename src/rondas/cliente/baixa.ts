/*
 * Keeps the rules of a baixa as functions that answer with phrases for the user: one looks at what
 * was typed, the other at the state of the mission. An empty result means there is nothing against
 * it.
 */
import { ehPngDesenhado } from '../escolta/liberacoes'
import type { Escolta } from '../escolta/tipos'

/** O que quem recebeu o serviço escreve no link. */
export interface BaixaDoCliente {
  nome: string
  documento: string
  assinaturaPng: string
  contraSenha: string
}

/**
 * The phrases follow the order of the checks, and the server reports the first. ' Al ' trims to
 * two letters and is refused. `documento` is left out of the type because it is optional.
 */
export const faltasDaBaixa = ({ nome, assinaturaPng, contraSenha }: Omit<BaixaDoCliente, 'documento'>): string[] =>
  (
    [
      [nome.trim().length < 3, 'Escreva o seu nome.'],
      [!ehPngDesenhado(assinaturaPng), 'Assine na tela.'],
      [!contraSenha.trim(), 'Digite a contra-senha combinada com a empresa.'],
    ] as const
  ).flatMap(([falta, texto]) => (falta ? [texto] : []))

type Missao = Pick<Escolta, 'status' | 'baixa' | 'baixaPeloCliente'>

/** Por que esta missão não recebe agora a baixa de `por`; vazio quando recebe. */
export function recusaDaBaixa({ status, baixa, baixaPeloCliente }: Missao, por: 'cliente' | 'empresa'): string {
  if (baixa) return 'A baixa deste serviço já foi dada.'
  if (status !== 'entregue' && status !== 'encerrada') return 'A baixa só é dada depois da entrega.'
  if (por === 'cliente') return baixaPeloCliente ? '' : 'Quem dá a baixa deste serviço é a empresa.'
  return baixaPeloCliente ? 'Quem dá a baixa desta missão é o cliente, pelo link.' : ''
}
