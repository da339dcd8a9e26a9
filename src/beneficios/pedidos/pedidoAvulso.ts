import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, ehDiaIso, mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import type { MotivoDoPedidoAvulso } from './tipos'

export interface PedidoAvulso {
  ids: string[]
  motivo?: MotivoDoPedidoAvulso
  de?: Dia
  ate?: Dia
}

/** O endereço que abre o formulário do pedido avulso já preenchido. */
export function linkDoPedidoAvulso({ ids, motivo, de, ate }: PedidoAvulso): string {
  const parametros = new URLSearchParams({ avulso: '1' })
  if (ids.length) parametros.set('pessoas', ids.join(','))
  if (motivo) parametros.set('motivo', motivo)
  if (ehDiaIso(de)) parametros.set('de', de)
  if (ehDiaIso(ate)) parametros.set('ate', ate)
  return `/app/beneficios-pedidos?${parametros}`
}

/** Da admissão até o fim do mês. */
export const pedidoAvulsoDaAdmissao = (funcionarioId: string, admissao: Dia): PedidoAvulso => ({
  ids: [funcionarioId],
  motivo: 'admissao',
  de: admissao,
  ate: ehDiaIso(admissao) ? ultimoDiaDoMes(admissao.slice(0, 7)) : '',
})

type Admitido = Pick<Funcionario, 'admissao' | 'usaVT' | 'usaVR' | 'usaVA' | 'vinculo' | 'tipoJornada'>

/** Quem entrou neste mês ou no anterior: o pedido do mês pode ter saído sem a pessoa. */
export const admissaoRecenteComBeneficio = (pessoa: Admitido, hoje: Dia): boolean =>
  ehDiaIso(pessoa.admissao) &&
  (pessoa.usaVT || pessoa.usaVR || pessoa.usaVA) === true &&
  !ehFreelancer(pessoa) &&
  pessoa.admissao.slice(0, 7) >= mesAnterior(hoje.slice(0, 7))
