import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { ehCriacao, soMudou, umaVezSo } from '@nuvem/comum/mudanca'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { QUEM_TRABALHA } from '@/sessao/permissoes/conjuntos'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { MensagemDeCampo } from './tipos'

type Lado = MensagemDeCampo['origem']

/** Quem é da central também anda na rua, e na própria conversa está dos dois lados. */
const ladosDe = (quem: Ator, threadUid: unknown): Lado[] => [
  ...(threadUid === quem.uid && temPapel(quem, ...QUEM_TRABALHA) ? (['campo'] as const) : []),
  ...(leColecaoInteira('mensagens', quem) && atorPode(quem, 'inserir') ? (['central'] as const) : []),
]

/** O que se disse não se muda nem se apaga: só se marca, uma vez, que o outro lado leu. */
export function escreveMensagem(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  const lados = ladosDe(quem, (antes ?? depois)?.threadUid)
  if (ehCriacao(mudanca)) return lados.some(lado => lado === depois?.origem) && !depois?.lidaEm
  const leOOutroLado = lados.some(lado => lado !== antes?.origem)
  return leOOutroLado && soMudou(mudanca, ['lidaEm', 'atualizadoEm']) && umaVezSo(mudanca, ['lidaEm'])
}
