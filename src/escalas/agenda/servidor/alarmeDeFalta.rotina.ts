/*
 * Every fifteen minutes, decides for an environment which published shifts need an absence alarm
 * and writes the resulting stamp onto them. The run picks a window of days ending on the scheduled
 * one, reads its shifts, and stops early if none expects anybody. Otherwise `oQueSeSabe` loads the
 * surrounding records once and hands back a synchronous function that answers for one shift at a
 * time. That function is used twice: first to select candidates, then on the copy re-read inside
 * the transaction that writes the stamp.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { diasEntre, type Periodo, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, limitesDoPeriodo } from '@/data/calendario/fuso'
import type { Ler } from '@/data/leituras/colecoes'
import { leitorDoAmbiente } from '@/data/servidor/leitorDoAmbiente'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { buscasDoPonto, porPessoa } from '../../batidas/registrosDoPonto'
import { periodoNaData } from '../../jornada/escalaZerada'
import { type Tolerancias, toleranciasDoPonto } from '../../jornada/jornadaParaFrequencia'
import { lotacaoEmVigor } from '../../jornada/lotacao'
import type { Turno } from '../../tipos'
import { expedientesDosPostos } from '../../valendo/expedientes'
import { presencasPorPessoa, provasDePresenca } from '../../valendo/presenca'
import { valeOTurno } from '../../valendo/turnosValendo'
import { carimboDoAlarme, esperaAlguem, type OQueSeSabe } from '../carimboDoAlarme'
import { chaveDoDia } from '../celulas'
import { coberturasMarcadas } from '../cobrir/coberturasMarcadas'
import { entradaDoTurno } from '../entradaDoTurno'
import type { FeriadosDoAmbiente } from '../feriadosDosPostos'
import { leitorDasFontes, type RondaDoPosto } from '../fonteDePresenca'
import { inicioDoTurno } from '../turno'
import { leitorDasDispensas } from './acertarAlarmes'
import { lerAusencias } from './lerAusencias'

const TURNOS_POR_COMMIT = 100
/**
 * Bounds how far back a run reaches after a long stop, and so how many shifts it reads.
 */
const MAXIMO_DE_DIAS_PARADOS = 31

/**
 * Person, day and post together: the same person covered at one post stays expected at another on
 * that day.
 */
const lugarDe = (funcionarioId: string, { postoId, data }: Turno) => `${chaveDoDia(funcionarioId, data)}|${postoId}`

interface Pedido {
  turnos: readonly Turno[]
  /**
   * Keys built by `lugarDe` from the person being covered, not the one covering.
   */
  cobertos: ReadonlySet<string>
  periodo: Periodo
  parametros: Tolerancias & NonNullable<FeriadosDoAmbiente>
  agora: number
}

async function oQueSeSabe(ler: Ler, { turnos, cobertos, periodo, parametros, agora }: Pedido) {
  // One person may have many shifts in the window, so ids are deduplicated before the query. The
  // caller has already returned when there are no shifts, so the list is not empty.
  const quem = [...new Set(turnos.map(({ funcionarioId }) => funcionarioId))]
  // Results are matched to names by position: a read added or moved below must move in this list
  // too.
  const [fichas, postos, relogios, saude, rondas, feitas, todas, batidas, ajustes, ausencias] = await Promise.all([
    ler('funcionarios_quadro', [CAMPO_ID, 'in', quem]),
    ler('postos'),
    ler('dispositivos'),
    ler('relogios_saude'),
    ler<RondaDoPosto>('rondas'),
    ler('rondas_sem_trilha', ['data', '>=', periodo.de]),
    ler('escalas'),
    // Da véspera: a saída de um turno da noite é de quem entrou nela.
    ler('pontos', ['data', '>=', limitesDoPeriodo({ de: somarDias(periodo.de, -1), ate: periodo.de }).de]),
    ler<AjusteDeFrequencia>('frequencia_ajustes', ...buscasDoPonto(periodo).ajustes.filtros),
    lerAusencias(ler, periodo),
  ])
  // Only postings in force supply tolerances and zeroed periods; `valeOTurno` and
  // `presencasPorPessoa` get `todas`, ended ones included.
  const escalas = porPessoa(todas.filter(lotacaoEmVigor))
  const expedientes = expedientesDosPostos({ postos, config: parametros })
  const vale = valeOTurno({ lotacoes: todas, pessoas: fichas, expedientes })
  const temFonte = leitorDasFontes({ postos, relogios, rondas, saude, batidas })
  const estaDispensada = leitorDasDispensas(ausencias, ajustes)
  const registrosDe = presencasPorPessoa({ batidas, rondas: feitas, ajustes, lotacoes: todas })

  // Does no reading of its own, so judging hundreds of shifts costs no further queries and all are
  // measured against the same `agora`.
  return (turno: Turno): OQueSeSabe => {
    const { funcionarioId, postoId, data } = turno
    // Tolerances come from the posting at the shift's own post, else from the person's first one,
    // else from an empty object plus the environment's settings. Zeroed periods, by contrast,
    // count from any of these postings.
    const lotacoes = escalas.get(funcionarioId) ?? []
    return {
      agora,
      faltaMin: toleranciasDoPonto(lotacoes.find(l => l.postoId === postoId) ?? lotacoes[0] ?? {}, parametros).faltaMin,
      provas: provasDePresenca(turno, registrosDe(funcionarioId)),
      noutroPosto: entradaDoTurno(inicioDoTurno(turno) ?? 0, registrosDe(funcionarioId).batidas ?? []),
      temFonte: temFonte(turno),
      dispensada:
        !vale(turno) ||
        estaDispensada(turno) ||
        cobertos.has(lugarDe(funcionarioId, turno)) ||
        lotacoes.some(({ escalaZerada }) => periodoNaData(escalaZerada, data)),
    }
  }
}

export default rotinaPorAmbiente({
  quando: '*/15 * * * *',
  async executar({ ambiente, marcada, ultimaFeita }, { banco }) {
    const ler = leitorDoAmbiente(banco, ambiente)
    const ate = diaNoFuso(marcada)
    // Os dias em que o servidor esteve parado também: sem marca nenhuma, quem faltou neles parece ter vindo.
    const feita = diaNoFuso((await ultimaFeita()) ?? marcada)
    // The window is yesterday and today plus the days stopped. With a gap of 3 days, `de` falls 4
    // days before `ate`; a gap of 50 is cut to 31, so `de` falls 32 days before.
    const parados = Math.min(diasEntre(feita, ate) ?? 0, MAXIMO_DE_DIAS_PARADOS)
    const de = somarDias(ate, -1 - parados)
    const publicados = await ler('turnos', ['data', '>=', de], ['data', '<=', ate])
    const turnos = publicados.filter(esperaAlguem)
    if (!turnos.length) return
    const parametros = await banco.ler<Pedido['parametros']>(`orgs/${ambiente}/config/dp`)
    // Covers are taken from `publicados` rather than `turnos`, so a covering shift counts even if
    // `esperaAlguem` filtered it out.
    const sabidoDe = await oQueSeSabe(ler, {
      turnos,
      cobertos: new Set(coberturasMarcadas(publicados).map(turno => lugarDe(turno.cobre.funcionarioId, turno))),
      periodo: { de, ate },
      parametros: parametros ?? {},
      agora: +marcada,
    })
    // Lets null through, because a shift deleted since the first read comes back null from the
    // transaction and must not be updated.
    const carimboDe = (turno: Turno | null) => turno && carimboDoAlarme(turno, sabidoDe(turno))

    const caminhos = turnos.filter(carimboDe).map(({ id }) => `orgs/${ambiente}/turnos/${id}`)
    // Each batch commits on its own: 250 paths make transactions of 100, 100 and 50, and a failure
    // in the last leaves the first two written.
    for (let i = 0; i < caminhos.length; i += TURNOS_POR_COMMIT)
      // Relidos: enquanto se contava, alguém pode ter marcado a presença ou tirado o turno.
      await banco.transacao(async t => {
        for (const caminho of caminhos.slice(i, i + TURNOS_POR_COMMIT)) {
          // Only the shift is fresh here; punches, rounds and absences are still those loaded at
          // the start of the run.
          const carimbo = carimboDe(await t.ler<Turno>(caminho))
          if (carimbo) t.atualizar(caminho, carimbo)
        }
      })
  },
})
