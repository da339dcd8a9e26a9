import { afastamentosParaOInss } from '@/afastamentos/afastamentosParaOInss'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { periodosDeFeriasDe } from '@/ponto/frequencia/frequenciaDaPessoa'
import type { Batida } from '@/ponto/tipos'
import { remuneracaoBaseNaData } from '../adicionais/remuneracaoContratual'
import { type RiscoComNome, riscoComNome } from '../adicionais/riscoDoPosto'
import { efeitoDaEscalaZeradaNoSalario } from '../contrato/escalaZeradaSalario'
import { fatosDeAfastamento } from '../contrato/fatosDeAfastamento'
import { fichaNaData } from '../contrato/vigenciaContratual'
import { recibosDeFeriasDoMes } from '../ferias/recibosDoMes'
import { deixadosEmOutraEmpresa, lancamentosPorPessoa } from '../lancamentos/lancamentosDoMes'
import { contaDaPessoa } from './calcularFolhaDaPessoa'
import { type ContextoDaFolha, primeiroDiaJulgado } from './contexto'
import type { OpcoesDoCalculo } from './opcoesDoCalculo'
import { diaDeReferencia } from './periodoDeApuracao'
import { type ApuracaoDaFolha, apurarParaAFolha, ausenciasDaPessoa, lotacaoDaFolha } from './trabalhoDoMes'

export const SEM_ALOCACAO = 'Sem alocação'

const NADA: readonly never[] = []

/** A ficha com este salário em qualquer mês: as mudanças datadas de salário deixam de valer, as outras ficam. */
export const comSalario = (func: Funcionario, salarioCentavos: number): Funcionario => ({
  ...func,
  salarioCentavos,
  vigenciasContratuais: func.vigenciasContratuais?.map(({ muda: { salarioCentavos: _, ...muda }, ...mudanca }) => ({
    ...mudanca,
    muda,
  })),
})

export function lugarDaPessoa(contexto: ContextoDaFolha, func: Funcionario) {
  const { id } = func
  const escala = lotacaoDaFolha(contexto, func)
  const posto = (escala && contexto.postos.get(escala.postoId)) ?? null
  return {
    escala,
    posto,
    regua: contexto.reguaDe(id).regua,
    calendario: contexto.calendarios.doPosto(escala?.postoId),
    ferias: contexto.ponto.ferias.get(id) ?? NADA,
    ocorrencias: ausenciasDaPessoa(contexto, id),
    efeitos: contexto.efeitosNosVales.get(id),
  }
}

type Lugar = ReturnType<typeof lugarDaPessoa>

export const riscoDoLugar = ({ riscos }: ContextoDaFolha, { posto }: Lugar): RiscoComNome | null =>
  (posto && riscoComNome(posto.id, riscos.get(posto.id), posto.nome)) ?? null

/** Fechado, desconta-se o que foi pago; reaberto, nada; sem registro, vale o percentual da ficha. */
function quinzenalPago(contexto: ContextoDaFolha, func: Funcionario): OpcoesDoCalculo['quinzenalPago'] {
  const pago = contexto.adiantados.get(func.id)
  if (pago) return { centavos: pago.centavos, pct: pago.pct }
  const empresaId = contexto.empresaDe(func)
  return contexto.adiantamentos.some(registro => registro.empresaId === empresaId) ? { centavos: 0, pct: 0 } : undefined
}

function afastamentoNoMes(contexto: ContextoDaFolha, func: Funcionario, lugar: Lugar, diasComPonto: Dia[]) {
  const periodos = contexto.zeradas.get(func.id)
  if (!periodos) return undefined
  return efeitoDaEscalaZeradaNoSalario({
    competencia: contexto.competencia,
    periodos,
    fatos: fatosDeAfastamento({ ausencias: lugar.ocorrencias, periodos }),
    diasComPonto,
    admissao: func.admissao,
    desligamento: dataDaSaida(func),
    ferias: periodosDeFeriasDe(lugar.ferias).map(({ inicio, fim }) => ({ de: inicio, ate: fim })),
  })
}

/** Só a escala zerada tira dias do salário: sem ela, a empresa pagaria também os que já são do INSS. */
function inssSemEscalaZerada({ competencia, zeradas }: ContextoDaFolha, func: Funcionario, lugar: Lugar): Dia | null {
  if (!lugar.ocorrencias.length) return null
  const periodos = zeradas.get(func.id) ?? NADA
  const [primeiro] = afastamentosParaOInss({ ausencias: lugar.ocorrencias, periodos, desde: `${competencia}-01` })
  return primeiro && primeiro.primeiroDoInss <= ultimoDiaDoMes(competencia) ? primeiro.primeiroDoInss : null
}

function feriasNoMes(contexto: ContextoDaFolha, func: Funcionario, lugar: Lugar, risco: RiscoComNome | null) {
  const { competencia, config, baseLegal } = contexto
  if (!lugar.ferias.length) return NADA
  const daPessoa = {
    remuneracaoBaseCentavos: remuneracaoBaseNaData(func, config, risco, diaDeReferencia(competencia), baseLegal),
    dependentesIrrf: func.dependentesIrrf ?? 0,
    funcionario: func,
    perfis: config.perfis,
    patPorEmpresa: config.patPorEmpresa,
    feriadosExtras: config.feriadosExtras,
  }
  return recibosDeFeriasDoMes(lugar.ferias, competencia, daPessoa, baseLegal).recibos
}

function resumoDaApuracao({ frequencia: { freq, escala }, dias, trabalho }: ApuracaoDaFolha) {
  const diasDe = (situacao: string) => dias.flatMap(({ data, status }) => (status === situacao ? data : []))
  return {
    temJornada: !!escala?.tipoJornada,
    apuravel: !!escala?.tipoJornada && freq.apuravel,
    diasDeFalta: diasDe('falta'),
    diasTrabalhados: new Set(trabalho.turnos.map(({ dia }) => dia)).size,
    folgasTrabalhadas: diasDe('extra').length,
    diasSemHorario: diasDe('externo').length,
    diasComBatidaFaltando: freq.diasComBatidaFaltando.map(({ data }) => data),
  }
}

/** Os parâmetros do DP, com o noturno e a hora extra da convenção da pessoa. */
function parametrosDaPessoa({ config, reguaDe, competencia }: ContextoDaFolha, func: Funcionario, { escala }: Lugar) {
  const { adicionaisDe, enquadramentoSindical } = reguaDe(func.id)
  if (!adicionaisDe) return config
  const dia = diaDeReferencia(competencia)
  const jornada = escala && jornadaNaData(escala, dia)
  const adicionais = adicionaisDe(fichaNaData(func, dia), escala?.postoId, jornada?.tipoJornada)
  return {
    ...config,
    enquadramentoSindical,
    ...(adicionais && { noturno: adicionais.noturno, horaExtra: adicionais.extra }),
  }
}

/** As que chegaram ao servidor dias depois, dos dias que esta folha paga. */
function batidasTardias(
  { ponto, competencia, fechadas }: ContextoDaFolha,
  func: Funcionario,
  empresaId: string,
): readonly Batida[] {
  const tardias = ponto.pontos.get(func.id)?.filter(batida => batida.chegouTarde && !batida.desconsiderada)
  if (!tardias?.length) return NADA
  const desde = primeiroDiaJulgado(fechadas, competencia, empresaId)
  return tardias.filter(({ data }) => {
    const dia = diaNoFuso(data)
    return dia >= desde && dia.slice(0, 7) <= competencia
  })
}

/** Uma linha da prévia: junta o mês da pessoa e faz a conta dela. */
export function calcularPessoaDaPrevia(contexto: ContextoDaFolha, func: Funcionario) {
  const { competencia, baseLegal } = contexto
  const empresaId = contexto.empresaDe(func)
  const lugar = lugarDaPessoa(contexto, func)
  const postoRisco = riscoDoLugar(contexto, lugar)
  const apurada = apurarParaAFolha(contexto, func, lugar.posto)
  const apuracao = resumoDaApuracao(apurada)
  const diasComPonto = apurada.trabalho.turnos.map(({ dia }) => dia)
  const afastamento = afastamentoNoMes(contexto, func, lugar, diasComPonto)
  const adiadoDoMesAnteriorCentavos = contexto.linhasDoMesAnterior.get(func.id)?.r.descontoAdiado ?? 0
  const faltas = apuracao.diasDeFalta.length
  const gravados = contexto.lancamentos.get(func.id) ?? NADA
  const opcoes: OpcoesDoCalculo = {
    competencia,
    postoRisco,
    faltas,
    afastamento,
    lugar,
    adiadoDoMesAnteriorCentavos,
    diasDeFalta: apuracao.diasDeFalta,
    encargos: contexto.encargosDe(empresaId),
    trabalho: apurada.trabalho,
    feriasDaCompetencia: feriasNoMes(contexto, func, lugar, postoRisco),
    lancamentos: [
      ...(lancamentosPorPessoa(gravados, competencia, empresaId).get(func.id) ?? []),
      ...(contexto.saldosDoDecimo(empresaId).get(func.id) ?? []),
    ],
    quinzenalPago: quinzenalPago(contexto, func),
    descontoDosAcertos: contexto.descontosDosAcertos.get(func.id),
  }
  const conta = contaDaPessoa(func, parametrosDaPessoa(contexto, func, lugar), opcoes, baseLegal)
  const saida = dataDaSaida(func)
  return {
    ...conta,
    func,
    empresaId,
    postoRisco,
    faltas,
    apuracao,
    adiadoDoMesAnteriorCentavos,
    interruptores: contexto.reguaDe(func.id).interruptores,
    postoId: lugar.escala?.postoId ?? null,
    postoNome: lugar.escala ? (lugar.posto?.nome ?? lugar.escala.postoNome ?? 'posto removido') : SEM_ALOCACAO,
    clienteId: lugar.posto?.clienteId ?? null,
    vaForaDaFichaCentavos: conta.beneficios.vaForaDaFichaCentavos,
    pendenciaDoAfastamento: afastamento?.pendencia ?? null,
    doInssSemZerarDesde: inssSemEscalaZerada(contexto, func, lugar),
    lancamentosDeOutraEmpresa: deixadosEmOutraEmpresa(gravados, competencia, empresaId).length,
    batidasTardias: batidasTardias(contexto, func, empresaId),
    diaDaSaida: saida?.startsWith(competencia) ? saida : null,
  }
}

export type PessoaDaPrevia = ReturnType<typeof calcularPessoaDaPrevia>

/** Tudo de que a linha de uma pessoa depende: enquanto nada disto muda, a conta guardada vale. */
export function entradasDaPessoa(contexto: ContextoDaFolha): (func: Funcionario) => unknown[] {
  const { competencia, hoje, apuradoAte, baseLegal, config, empresas, ponto } = contexto
  const deTodos = [
    [competencia, hoje, apuradoAte, baseLegal, config, empresas, contexto.fechadas, contexto.adiantamentos],
    [contexto.postos, contexto.riscos, contexto.contratosDoCliente, contexto.linhasDoMesAnterior],
    [contexto.reguaDe, contexto.entradasDosSaldos],
  ]
  const porPessoa = [
    ...Object.values(ponto),
    contexto.escalas,
    contexto.zeradas,
    contexto.motivos,
    contexto.efeitosNosVales,
    contexto.descontosDosAcertos,
    contexto.lancamentos,
  ]
  return func => [deTodos, func, ...porPessoa.map(lista => lista.get(func.id))]
}
