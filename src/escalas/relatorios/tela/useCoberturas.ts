/*
 * Works out the coverages of a period for the reports, with an estimated overtime cost where money
 * may be shown. The ad hoc shifts of the period come first; from them an effect reads the
 * schedules and absences of the people who covered, and keeps the result in `lido`. Memos then
 * turn that into agendas, coverage lines and at last the lines that the filters let through. The
 * selection, people and posts come from the `Recorte` passed in, and each source is handed back in
 * `leituras` with its loading and error state.
 */
import { onde } from '@nuvem/cliente/banco'
import { useEffect, useMemo, useState } from 'react'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { contratoNaData } from '@/cadastro/contrato/vigenciaContratual'
import { useParametrosDP } from '@/cadastro/parametros'
import { ajustesNaData } from '@/cadastro/parametros/ajustesNaData'
import { baseDosAdicionais, comAHoraDaPessoa } from '@/convencoes/regua/adicionais'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import type { Dia, Periodo } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { lerNaPagina } from '@/data/leituras/umaVez'
import { remuneracaoMensal } from '@/folha/adicionais/remuneracaoContratual'
import { ausenciasDaFrequencia } from '../../agenda/rotulosDeAusencia'
import { buscasDoPonto, porPessoa } from '../../batidas/registrosDoPonto'
import { diasAusentes } from '../../conferir/ausencias'
import { entreOsDias, historicoDaEscalaNoPeriodo } from '../../conferir/historicoDaEscala'
import { diasDaConta } from '../../conferir/semana'
import { divisorDeHorasNaData } from '../../jornada/jornadaLegal'
import { lotacaoAtivaPorPessoa } from '../../jornada/lotacao'
import { horasPorSemanaDaPessoa } from '../../jornada/lotacaoNoPeriodo'
import type { Turno } from '../../tipos'
import { expedientesDosPostos } from '../../valendo/expedientes'
import { agendasDasPessoas, coberturasDoPeriodo, type RegistrosDasAgendas } from '../coberturasDoPeriodo'
import type { Recorte } from './useRecorte'

type Agendas = Pick<RegistrosDasAgendas, 'turnos' | 'ausentesDe'>
/**
 * One shared constant for both "nothing to read" and "the read failed". It has no `ausentesDe`,
 * which the type therefore has to allow.
 */
const SEM_AGENDAS: Agendas = { turnos: [] }

/** Só de quem cobriu, e com as semanas das pontas inteiras. */
async function lerAgendas(coberturas: readonly Turno[]): Promise<Agendas> {
  // With no coverages there is no window, and the function returns before any of the three reads.
  const janela = diasDaConta(coberturas.map(({ data }) => data))
  if (!janela) return SEM_AGENDAS
  const funcionarioIds = [...porPessoa(coberturas).keys()]
  const buscas = buscasDoPonto({ de: janela.deISO, ate: janela.ateISO })
  // The reads run side by side, and one failure rejects them all: a schedule without its absences
  // is never returned as if it were complete.
  const [{ turnos, ocorrencias }, ferias, ajustes] = await Promise.all([
    historicoDaEscalaNoPeriodo(janela.deISO, janela.ateISO, () => ({ postoIds: [], funcionarioIds })),
    lerNaPagina('ferias', ...buscas.ferias.filtros),
    lerNaPagina('frequencia_ajustes', ...buscas.ajustes.filtros),
  ])
  const feriasDe = porPessoa(ferias)
  const ocorrenciasDe = porPessoa([...ocorrencias, ...ausenciasDaFrequencia(ajustes)])
  // Absences are worked out per person when asked for, from lists already grouped by person.
  // Someone with no record gets empty lists, not undefined.
  return { turnos, ausentesDe: id => diasAusentes(id, feriasDe.get(id) ?? [], ocorrenciasDe.get(id) ?? []) }
}

export function useCoberturas(periodo: Periodo, recorte: Recorte) {
  const { escalas, pessoas, postos, comDinheiro, passaPosto, escolha } = recorte
  const { config } = useParametrosDP()
  const avulsos = useCollection('turnos', onde('origem', '==', 'avulso'), ...entreOsDias(periodo.de, periodo.ate))
  // Risk and payroll entries feed only the cost. Without `comDinheiro`, `semColecao` stands in for
  // the collection name, so the hooks still run in the same order on every render.
  const riscos = useCollection(comDinheiro ? 'postos_risco' : semColecao)
  const lancados = useCollection(comDinheiro ? 'lancamentos_previa' : semColecao, onde('recorrente', '==', true))
  // `de` is the very array of shifts that the agendas were read for. It starts absent, so the
  // screen counts as loading until the first read ends.
  const [lido, setLido] = useState<{ de?: Turno[]; agendas: Agendas; erro: Error | null }>({
    agendas: SEM_AGENDAS,
    erro: null,
  })
  useEffect(() => {
    // Each change of `avulsos.data` starts a new read, and the cleanup turns off the one before.
    // Without this flag, a slow answer for an old period could overwrite the newer one.
    let vale = true
    // A failure also records `de`. Otherwise the loading state below would stay on and the error
    // would sit behind it.
    lerAgendas(avulsos.data).then(
      agendas => vale && setLido({ de: avulsos.data, agendas, erro: null }),
      erro => vale && setLido({ de: avulsos.data, agendas: SEM_AGENDAS, erro }),
    )
    return () => {
      vale = false
    }
  }, [avulsos.data])

  const baseLegal = useFonteDaBase()
  const expedientes = useMemo(() => expedientesDosPostos({ postos: [...postos.values()], config }), [postos, config])
  const registros = useMemo(
    () => ({
      agendaDe: agendasDasPessoas({ ...lido.agendas, periodo, escalas, pessoas, expedientes }),
      pessoas,
      hojeISO: hoje(),
    }),
    [lido, periodo, escalas, expedientes, pessoas],
  )
  const todas = useMemo(() => {
    const lotacaoDe = lotacaoAtivaPorPessoa(escalas)
    const lotacoesDe = agruparPor(escalas, ({ funcionarioId }) => funcionarioId)
    const riscoDe = mapaPorId(riscos.data)
    const recorrentesDe = porPessoa(lancados.data)
    // Gives centavos per overtime hour on that day, or null when money is hidden, the person has
    // no record or the monthly pay is zero. Null means unknown, which is different from free.
    const custoDaHoraExtra = (id: string, dia: Dia) => {
      const ficha = comDinheiro && pessoas.get(id)
      if (!ficha) return null
      const quem = {
        ficha,
        ajustes: config,
        riscoDoPosto: riscoDe.get(lotacaoDe.get(id)?.postoId ?? ''),
        lancamentos: recorrentesDe.get(id) ?? [],
        empresaId: empresaNoMes(ficha, dia.slice(0, 7)),
      }
      const { centavos: mensal } = remuneracaoMensal(quem, dia, baseLegal)
      // Contract, weekly hours and settings are all taken as of the day of the coverage, so two
      // days in one period can yield different costs.
      const horasPorSemana = horasPorSemanaDaPessoa(contratoNaData(ficha, dia), lotacoesDe.get(id) ?? [], dia)
      const { extra } = comAHoraDaPessoa(baseDosAdicionais(ajustesNaData(config, dia)), horasPorSemana)
      const { divisorHoras, percentualComum } = extra
      // With 220000 centavos a month, a divisor of 220 and 50 percent, the hour is 1000 and the
      // result 1500 centavos. No rounding happens here.
      return mensal ? (mensal / divisorDeHorasNaData(divisorHoras, dia)) * (1 + percentualComum / 100) : null
    }
    return coberturasDoPeriodo({ ...registros, periodo, turnos: lido.agendas.turnos, postos, custoDaHoraExtra })
  }, [registros, periodo, lido, postos, pessoas, escalas, riscos.data, lancados.data, comDinheiro, config, baseLegal])
  // An empty person filter matches the '' in the list, so everyone passes. The post is judged on
  // the date of the line, since its client may change over time.
  const linhas = useMemo(
    () =>
      todas.filter(
        linha => passaPosto(linha.postoId, linha.data) && [linha.funcionarioId, ''].includes(escolha.pessoa),
      ),
    [todas, passaPosto, escolha.pessoa],
  )
  // Loading is decided by array identity: as soon as new shifts arrive, `lido` belongs to the old
  // ones and the screen waits, even before the effect has run.
  return {
    linhas,
    registros,
    leituras: [avulsos, riscos, lancados, { carregando: lido.de !== avulsos.data, erro: lido.erro }],
  }
}
