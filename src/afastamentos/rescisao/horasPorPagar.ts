import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, mesesEntre, ultimoDiaDoMes } from '@/data/calendario/dias'
import { instanteDoDia } from '@/data/calendario/fuso'
import type { RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { escalaDe12Horas } from '@/escalas/jornada/familiaDaEscala'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import { minutosPorLancar } from '@/folha/lancamentos/horasJaPagas'
import { situacaoDoBanco } from '@/ponto/frequencia/bancoDeHoras'
import type { DiariasPorPessoa } from '@/ponto/frequencia/diariasReunidas'
import type { FolhasPagas } from '@/ponto/frequencia/folhasPagas'
import { primeiroMesDosSaldos, saldosDaPessoa } from '@/ponto/frequencia/saldosMensais'
import type { Acerto } from './apurarAcerto'
import type { RegistrosDoAcerto } from './registrosDoAcerto'

type QuemSai = Pick<Acerto, 'func' | 'desligamento' | 'linha' | 'fechado'>

/** Desde a admissão: é o que o banco de horas lê. */
export function periodoDoBanco({ func, desligamento }: Pick<Acerto, 'func' | 'desligamento'>) {
  const mes = desligamento.slice(0, 7)
  return { de: `${primeiroMesDosSaldos(func.admissao?.slice(0, 7), mes)}-01`, ate: ultimoDiaDoMes(mes) }
}

/** No 12x36, a folga que se cobre num domingo ou feriado paga-se como nos outros dias, se a convenção não disser outra coisa. */
export function domingoSePagaMais(
  { func, desligamento, linha }: Pick<Acerto, 'func' | 'desligamento' | 'linha'>,
  { escalas }: Pick<RegistrosDoAcerto, 'escalas'>,
): boolean {
  const lotacao = lotacaoNoPeriodo(escalas, func, { de: desligamento, ate: desligamento })
  const doze36 = !!lotacao && escalaDe12Horas(jornadaNaData(lotacao, desligamento).tipoJornada)
  return !(doze36 && linha.regra12x36)
}

interface HorasDaPessoa {
  ponto: RegistrosDoPonto
  diarias: DiariasPorPessoa
  folhas: FolhasPagas
}

/**
 * Os minutos que o banco ainda guarda no último dia, depois do qual nenhuma folga os devolve. Do que está por fechar até então, a folha e o
 * termo pagam as horas extras: do mês da saída, só fica de fora o que se trabalhou em folgas, ou no descanso entre duas jornadas.
 */
export function minutosPorPagar(
  { func, desligamento, linha, fechado }: QuemSai,
  { escalas, postos, contratos, config }: Pick<RegistrosDoAcerto, 'escalas' | 'postos' | 'contratos' | 'config'>,
  { ponto, diarias, folhas }: HorasDaPessoa,
  hoje: Dia,
): number {
  const mes = desligamento.slice(0, 7)
  const { de, ate } = periodoDoBanco({ func, desligamento })
  const parametros = { ...PARAMETROS_DO_DP_PADRAO, ...config[0] }
  const porFechar = mesesEntre(de.slice(0, 7), mes).map(competencia => ({ id: competencia, competencia }))
  const contexto = {
    ...ponto,
    escalas,
    postos,
    contratos,
    diarias,
    calendarios: calendariosDosPostos(postos, parametros),
    tolerancias: parametros,
    folhas: { ...folhas, meses: [...folhas.meses, ...porFechar] },
    ...(!fechado && { saldosSabidos: new Map([[mes, minutosPorLancar(linha.apuracao)]]) }),
  }
  const ateQuando = new Date(instanteDoDia([hoje, ate].sort()[0]!, 24 * 60 - 1))
  const saldos = saldosDaPessoa(contexto, { ...func, desligamentoEm: desligamento }, de.slice(0, 7), ateQuando)
  return situacaoDoBanco({ saldos, hoje: desligamento }).saldoPositivoMin
}
