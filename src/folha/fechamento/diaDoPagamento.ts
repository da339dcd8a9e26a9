import type { ParametrosDoDp } from '@/cadastro/parametros'
import { type Dia, ehDiaIso, type Mes, montarDia, proximaCompetencia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import type { CabecalhoDaFolha } from '../folhaFechada'
import { type Montagem, montado, recusado } from '../montagem'
import { diaDePagamentoDoSalario, diaDoSalarioPelaForma } from '../parametros/diasDePagamento'
import { reabertoDepoisDe } from './escolhaDaReaberta'
import { pagaAteODia } from './partesDoPagamento'
import { nomeGuardado } from './reabertura'

type DiasDaFolha = Pick<CabecalhoDaFolha, 'competencia' | 'empresaId' | 'pagamentoEm' | 'pagaDesde'>

/** O dia informado ou o da empresa; sem nenhum, o prazo da lei. */
export const primeiroDiaDaFolha = (
  config: ParametrosDoDp,
  { competencia, empresaId, pagamentoEm, pagaDesde }: DiasDaFolha,
): Dia | null =>
  pagaDesde ??
  pagamentoEm ??
  diaDePagamentoDoSalario(config, empresaId, competencia) ??
  diaDoSalarioPelaForma({ forma: 'diaUtil', n: 5 }, competencia, config)

interface DiaConferido {
  iso: Dia | null
  erro: string | null
}

function conferirDia(texto: string | null | undefined, porQueNao: (iso: Dia) => string | false): DiaConferido {
  const digitado = texto?.trim()
  if (!digitado) return { iso: null, erro: null }
  const [, dia, mes, ano] = /^(\d{1,2})\/(\d{1,2})\/(\d{4})$/.exec(digitado) ?? []
  const iso = ano ? montarDia(Number(ano), Number(mes), Number(dia)) : digitado.slice(0, 10)
  const erro = ehDiaIso(iso) ? porQueNao(iso) : `"${digitado}" não é uma data válida — use dd/mm/aaaa.`
  return erro ? { iso: null, erro } : { iso, erro: null }
}

export const validarDiaDoPagamento = (texto: string | null | undefined, competencia: Mes): DiaConferido =>
  conferirDia(
    texto,
    iso =>
      ![competencia, proximaCompetencia(competencia)].includes(iso.slice(0, 7)) &&
      `O pagamento da folha de ${mesBr(competencia)} tem de cair neste mês ou no seguinte (${diaBr(iso)} está fora).`,
  )

/** O que se corrige meses depois paga-se então, e não no mês da folha. */
export const validarDiaDaDiferenca = (texto: string | null | undefined, pagoEm: Dia, hoje: Dia): DiaConferido => {
  const ate = ultimoDiaDoMes(proximaCompetencia(hoje.slice(0, 7)))
  return conferirDia(
    texto,
    iso =>
      (iso < pagoEm || iso > ate) &&
      `A diferença tem de se pagar entre ${diaBr(pagoEm)}, quando se pagou a folha, e ${diaBr(ate)}.`,
  )
}

/** O dia em que a folha se pagou a todos, se o que agora se diz é só o do que faltava pagar. */
function jaSePagouEm({ pagamentoEm, pagaDesde, reabertaEm }: CabecalhoDaFolha): Dia | null | undefined {
  if (!reabertaEm) return pagaDesde === pagamentoEm ? null : pagaDesde
  const desde = pagaDesde ?? pagamentoEm
  return reabertoDepoisDe(desde, reabertaEm) ? desde : null
}

/** O que falta pagar de uma folha já paga paga-se quando se corrige, ainda que meses depois. */
export function validarDiaDaFolha(
  texto: string | null | undefined,
  competencia: Mes,
  guardada: CabecalhoDaFolha | null | undefined,
  hoje: Dia,
): DiaConferido {
  const noMes = validarDiaDoPagamento(texto, competencia)
  const pagoEm = noMes.erro && guardada && jaSePagouEm(guardada)
  return pagoEm ? validarDiaDaDiferenca(texto, pagoEm, hoje) : noMes
}

export function informarDiaDoPagamento(
  fechada: CabecalhoDaFolha | null | undefined,
  texto: string,
  quem: string,
  agora: string,
): Montagem<
  Pick<CabecalhoDaFolha, 'pagamentoEm' | 'pagaDesde' | 'pagaAte' | 'pagamentoInformadoEm' | 'pagamentoInformadoPor'>
> {
  if (!fechada || fechada.reabertaEm) return recusado('A competência não está fechada — informe o dia ao fechar.')
  const { iso, erro } = validarDiaDaFolha(texto, fechada.competencia, fechada, diaNoFuso(agora))
  if (!iso) return recusado(erro ?? 'Informe o dia do pagamento.')
  const por = nomeGuardado(quem)
  if (!por) return recusado('Sem o nome de quem informa, a correção não fica com dono.')
  // Fechada de novo com o mesmo dia, é esse o que se corrige.
  const desde = fechada.pagaDesde && fechada.pagaDesde === fechada.pagamentoEm && { pagaDesde: iso }
  const ate = fechada.pagaAte && { pagaAte: pagaAteODia(iso, fechada) }
  return montado({ pagamentoEm: iso, ...desde, ...ate, pagamentoInformadoEm: agora, pagamentoInformadoPor: por })
}
