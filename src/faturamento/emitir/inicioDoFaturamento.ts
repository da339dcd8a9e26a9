import { ehMapa } from '@nuvem/comum/valores'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaCancelada } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { tudoOQueValeu } from '@/data/passado/passado'
import { contratoNoMes } from '../contratos/contratoNoMes'
import { normalizarCompetencia } from '../fatura/leitura'
import type { Contrato, Fatura } from '../tipos'
import type { ItemAFaturar, ResultadoDoAFaturar, TotaisDaCompetencia } from './tipos'
import { brutoPorSituacao, comRealizacao, somaDoCampo } from './totais'

type ComInicio = { inicioNoSistema?: unknown } | null | undefined
type InicioConfirmado = { competencia: Mes; porUid?: string; porNome?: string; em?: string }

/** O primeiro mês que a empresa fatura por aqui: o que veio antes foi cobrado em outro lugar. */
export interface InicioDoFaturamento extends Omit<InicioConfirmado, 'porUid'> {
  empresaId: string
  confirmado: boolean
  sugestao: Mes
}

export function lerInicioNoSistema(cfg: ComInicio): Map<string, InicioConfirmado> {
  const inicios = new Map<string, InicioConfirmado>()
  for (const [empresaId, guardado] of Object.entries(ehMapa(cfg?.inicioNoSistema) ? cfg.inicioNoSistema : {})) {
    if (!/^[\w-]{1,128}$/.test(empresaId) || !ehMapa(guardado)) continue
    const competencia = normalizarCompetencia(guardado.competencia)
    const autoria = ['porUid', 'porNome', 'em'].filter(campo => typeof guardado[campo] === 'string')
    if (competencia)
      inicios.set(empresaId, { competencia, ...Object.fromEntries(autoria.map(campo => [campo, guardado[campo]])) })
  }
  return inicios
}

/** Sem os da empresa que, no mês, ainda cobrava noutro sistema: o cliente pagaria o mesmo serviço duas vezes. */
export function contratosCobradosAqui<C extends Pick<Contrato, 'clienteId' | 'empresaId'>>(
  contratos: readonly C[],
  competencia: Mes,
  cfg: ComInicio,
): C[] {
  const inicios = lerInicioNoSistema(cfg)
  return contratos.filter(
    contrato => competencia >= (inicios.get(contratoNoMes(contrato, competencia).empresaId ?? '')?.competencia ?? ''),
  )
}

/** A prevista que a rotina fez antes de alguém dizer desde que mês a empresa fatura por aqui. */
export function cobradaNoutroSistema(
  {
    contratoId,
    adicional,
    competencia,
    empresaId = '',
  }: Pick<Fatura, 'contratoId' | 'adicional' | 'competencia' | 'empresaId'>,
  cfg: ComInicio,
): boolean {
  const mes = normalizarCompetencia(competencia)
  return !!contratoId && !adicional && !!mes && mes < (lerInicioNoSistema(cfg).get(empresaId)?.competencia ?? '')
}

export function inicioDoFaturamentoPorEmpresa(dados: {
  cfg: ComInicio
  contratos: readonly Pick<Contrato, 'id' | 'empresaId'>[]
  faturas: readonly Fatura[]
  ate: string
}): Map<string, InicioDoFaturamento> {
  const confirmados = lerInicioNoSistema(dados.cfg)
  const contratoPorId = mapaPorId(dados.contratos)
  const primeiras = new Map<string, Mes>()
  for (const fatura of dados.faturas) {
    const mes = normalizarCompetencia(fatura.competencia)
    if (!mes || !fatura.contratoId?.trim() || faturaCancelada(fatura) || fatura.exclusao || fatura.importacao) continue
    const contrato = contratoPorId.get(fatura.contratoId)
    const empresaId = fatura.empresaId?.trim() || (contrato && contratoNoMes(contrato, mes).empresaId) || ''
    if (mes <= (primeiras.get(empresaId) ?? mes)) primeiras.set(empresaId, mes)
  }
  // Também a que já não tem o contrato: os meses de então são dela.
  const dosContratos = dados.contratos.flatMap(contrato => tudoOQueValeu(contrato, 'empresaId'))
  const empresas = [...dosContratos, ...primeiras.keys(), ...confirmados.keys()].flatMap(id => id || [])
  return new Map(
    empresas.map(empresaId => {
      const sugestao = primeiras.get(empresaId) ?? normalizarCompetencia(dados.ate)
      const { porUid, ...inicio }: InicioConfirmado = confirmados.get(empresaId) ?? { competencia: sugestao }
      return [empresaId, { empresaId, ...inicio, confirmado: confirmados.has(empresaId), sugestao }]
    }),
  )
}

function semAsLinhas(
  totais: TotaisDaCompetencia,
  perdidas: readonly ItemAFaturar[] | undefined,
): TotaisDaCompetencia[] {
  if (!perdidas) return [totais]
  const bruto = brutoPorSituacao(perdidas)
  const resto = comRealizacao({
    ...totais,
    previstoCentavos: totais.previstoCentavos - somaDoCampo(perdidas, 'previstoCentavos'),
    glosaCentavos: totais.glosaCentavos - somaDoCampo(perdidas, 'glosaCentavos'),
    aFaturarCentavos: totais.aFaturarCentavos - bruto.aFaturarCentavos,
    atrasadoCentavos: totais.atrasadoCentavos - bruto.atrasadoCentavos,
    bloqueadoCentavos: totais.bloqueadoCentavos - bruto.bloqueadoCentavos,
    fontes: totais.fontes - perdidas.length,
  })
  return resto.fontes > 0 || resto.faturadoCentavos || resto.faturadoEventosCentavos ? [resto] : []
}

/** O que do mês só uma sugestão esconde: ninguém disse ainda desde quando a empresa fatura por aqui. */
export const escondidasPelaSugestao = (
  antes: readonly ItemAFaturar[],
  inicios: ReadonlyMap<string, InicioDoFaturamento>,
  mes: Mes,
): ItemAFaturar[] =>
  antes.filter(({ competencia, empresaId = '' }) => competencia === mes && inicios.get(empresaId)?.confirmado === false)

export function separarAntesDoInicio(lido: ResultadoDoAFaturar, inicios: ReadonlyMap<string, InicioDoFaturamento>) {
  const veioAntes = ({ origem, empresaId = '', competencia }: ItemAFaturar) => {
    const mes = normalizarCompetencia(competencia)
    return (origem === 'contrato' || origem === 'medicao') && !!mes && mes < (inicios.get(empresaId)?.competencia ?? '')
  }
  const itens = lido.itens.filter(veioAntes)
  const antes = { itens, quantidade: itens.length, brutoCentavos: somaDoCampo(itens, 'brutoCentavos') }
  if (!itens.length) return { resultado: lido, antes }
  const perdidas = agruparPor(itens, ({ competencia }) => competencia)
  const porCompetencia = lido.porCompetencia.flatMap(totais => semAsLinhas(totais, perdidas.get(totais.competencia)))
  return { resultado: { ...lido, itens: lido.itens.filter(item => !veioAntes(item)), porCompetencia }, antes }
}
