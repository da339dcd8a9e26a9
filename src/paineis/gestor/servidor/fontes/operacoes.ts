/*
 * Finds what operations has to chase: open places in today's and tomorrow's shifts, absences and
 * missing presence signals, open tickets and overdue corrective actions. Each source reads the
 * ambiente once in `ler` and returns a function to be called with one person's `alcanca`.
 * Vacancies, tickets and actions share a check that goes from posto to contract to what the person
 * reaches. The shifts source also reads the sector's own past reports and live charges, which
 * decide from what day it looks and which older shifts it reads again.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { CHAMADO_ABERTO, type Chamado, STATUS_EM_ABERTO } from '@/campo/chamados/chamado'
import { type AcaoDoChecklist, localDaAcao, situacaoDaAcao } from '@/campo/checklists/acoes'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { pluralizar } from '@/data/texto/basico'
import { esperaAlguem } from '@/escalas/agenda/carimboDoAlarme'
import { lerVagas } from '@/escalas/agenda/servidor/lerVagas'
import { textoDaPresenca } from '@/escalas/agenda/turno'
import type { Posto, Turno } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { SITUACOES_VIVAS } from '../../cobranca'
import { reguasPorId } from '../../reguas'
import type { CobrancaDoGestor, RelatorioDoGestor } from '../../tipos'
import { type Alcance, chaveDaPessoa, type Fonte, type ItemAchado } from '../achados'

const SETOR = 'operacoes'
/**
 * The `!` hides a missing regua from the compiler: a key that does not exist under 'operacoes.'
 * would put undefined in the list.
 */
const reguas = (...chaves: string[]) => chaves.map(chave => reguasPorId.get(`${SETOR}.${chave}`)!)

/** O que só diz o posto é da empresa do contrato dele: não se cobra a quem não a vê. */
async function lerDeQuemSaoOsPostos(banco: Banco, ambiente: string) {
  const [postos, contratos] = await Promise.all([
    banco.buscar<Posto>(`orgs/${ambiente}/postos`),
    banco.buscar<Contrato>(`orgs/${ambiente}/contratos`),
  ])
  // Works by exclusion: only postos whose contract exists and is out of the person's reach are
  // refused. A record without a posto, or whose posto has no contract or an unknown one, passes.
  return (alcanca: Alcance) => {
    const seus = new Set(alcanca('contratos', contratos).map(({ id }) => id))
    const alheios = new Set(contratos.flatMap(({ id }) => (seus.has(id) ? [] : id)))
    const deOutros = new Set(postos.flatMap(({ id, contratoId }) => (alheios.has(contratoId ?? '') ? id : [])))
    return ({ postoId }: { postoId?: string | null }) => !deOutros.has(postoId ?? '')
  }
}

/** De hoje e de amanhã. */
const vagas: Fonte = {
  nome: 'Agenda da Escala',
  reguas: reguas('vagas'),
  async ler(banco, ambiente, hoje) {
    // The 2 must agree with the text below, which calls any day other than `hoje` "amanhã".
    const [dias, postos, daEmpresa] = await Promise.all([
      lerVagas(banco, ambiente, hoje, 2),
      banco.buscar<Posto>(`orgs/${ambiente}/postos`),
      lerDeQuemSaoOsPostos(banco, ambiente),
    ])
    return alcanca => {
      const eSeu = daEmpresa(alcanca)
      // A posto has to pass both tests: the person's reach over postos and the reach over its
      // contract.
      const seus = new Set(alcanca('postos', postos).flatMap(({ id }) => (eSeu({ postoId: id }) ? id : [])))
      return dias.flatMap(({ data, porPosto }) =>
        porPosto
          .filter(({ postoId }) => seus.has(postoId))
          .map(
            ({ postoId, nome, vagos }): ItemAchado => ({
              reguaId: 'operacoes.vagas',
              chave: `${postoId}/${data}`,
              texto: `${nome}: ${pluralizar(vagos, 'vaga aberta', 'vagas abertas')} ${data === hoje ? 'hoje' : 'amanhã'}, ${diaEMes(data)}.`,
              gravidade: data === hoje ? 'alto' : 'medio',
              quantos: vagos,
            }),
          ),
      )
    }
  },
}

const REGUAS_DOS_TURNOS = reguas('sem-comparecimento', 'sem-registro')
/**
 * Limit for looking back when there is no recent report, so that a sector just switched on does
 * not bring up older absences.
 */
const MAXIMO_DE_DIAS = 7

/** O dia do último relatório do setor antes de hoje: o que houve depois ainda ninguém viu. */
async function desdeQuandoNinguemOlha(banco: Banco, ambiente: string, hoje: Dia): Promise<Dia> {
  // Today's own report is left out by `dia < hoje`, otherwise a second run on the same day would
  // start its window today and lose the days before.
  const maisLonge = somarDias(hoje, -MAXIMO_DE_DIAS)
  const relatorios = await banco.buscar<RelatorioDoGestor>(`orgs/${ambiente}/gestor_relatorios`, {
    filtros: [
      ['setor', '==', SETOR],
      ['dia', '>=', maisLonge],
      ['dia', '<', hoje],
    ],
  })
  // Days are year-first text, so the plain sort is date order and the last one is the most recent.
  // The day of that report is itself looked at again: a Friday report makes Monday's run start on
  // Friday.
  return (
    relatorios
      .map(({ dia }) => dia)
      .sort()
      .at(-1) ?? maisLonge
  )
}

/** Os turnos de que falam as cobranças por resolver, e que já não são destes dias. */
async function lerCobradosAntes(banco: Banco, ambiente: string, desde: Dia): Promise<Turno[]> {
  const cobrancas = await banco.buscar<CobrancaDoGestor>(`orgs/${ambiente}/gestor_cobrancas`, {
    filtros: [
      ['setor', '==', SETOR],
      ['situacao', 'in', [...SITUACOES_VIVAS]],
    ],
  })
  const dosTurnos = cobrancas.filter(({ reguaId }) => REGUAS_DOS_TURNOS.some(({ id }) => id === reguaId))
  // The shift id is the second part of the key that `turnos` builds with `chaveDaPessoa`. Items
  // without one are dropped, and the Set makes a shift charged to several people be read once.
  const ids = new Set(dosTurnos.flatMap(({ itens }) => itens.flatMap(({ chave }) => chave?.split('/')[1] ?? [])))
  const lidos = await Promise.all([...ids].map(id => banco.ler<Turno>(`orgs/${ambiente}/turnos/${id}`)))
  // Shifts that no longer exist come back as null and go. Those from `desde` on also go, because
  // the query of the period already brings them and they would be counted twice.
  return lidos.filter(turno => turno !== null).filter(({ data }) => data < desde)
}

/**
 * A no-show stops alarming once `chegouEm` is filled in, and either mark counts only while the
 * shift still expects someone.
 */
const estaAlarmado = (turno: Turno): boolean =>
  esperaAlguem(turno) && !!(turno.semFonteDePresenca || (turno.semComparecimento && !turno.semComparecimento.chegouEm))

const turnos: Fonte = {
  nome: 'Alarme de falta',
  reguas: REGUAS_DOS_TURNOS,
  async ler(banco, ambiente, hoje) {
    // Has to be known before the reads below, since both the period and the older shifts are cut
    // by it.
    const desde = await desdeQuandoNinguemOlha(banco, ambiente, hoje)
    const filtros: [string, '>=' | '<=', Dia][] = [
      ['data', '>=', desde],
      ['data', '<=', hoje],
    ]
    const [doPeriodo, deAntes, postos] = await Promise.all([
      banco.buscar<Turno>(`orgs/${ambiente}/turnos`, { filtros }),
      lerCobradosAntes(banco, ambiente, desde),
      banco.buscar<Posto>(`orgs/${ambiente}/postos`),
    ])
    const postoDe = mapaPorId(postos)
    // The two lists cannot overlap: the first ends before `desde` and the second starts on it.
    const alarmados = [...deAntes, ...doPeriodo].filter(estaAlarmado)
    return alcanca =>
      alcanca('turnos', alarmados).map((turno): ItemAchado => {
        const { id, data, horario, funcionarioId, funcionarioNome, postoId, semComparecimento } = turno
        // The presence text is added only when the no-show has `noutroPostoEm`; otherwise the
        // value is falsy and the filter below removes it.
        const apareceu = semComparecimento?.noutroPostoEm && textoDaPresenca(turno)
        // The key starts with the person, which is how `sairDoGestor` recognises the items of
        // someone being erased. `foraDaJanela` marks shifts that are here only because a live
        // charge still speaks of them.
        return {
          reguaId: semComparecimento ? 'operacoes.sem-comparecimento' : 'operacoes.sem-registro',
          chave: chaveDaPessoa(funcionarioId, id),
          texto: [funcionarioNome || 'Sem nome', postoDe.get(postoId)?.nome, diaEMes(data), horario, apareceu]
            .filter(Boolean)
            .join(' · '),
          gravidade: semComparecimento ? 'alto' : 'leve',
          desde: data,
          foraDaJanela: data < desde,
        }
      })
  },
}

/**
 * Opened 2 days ago is still 'medio'; from the third day on it is 'alto'.
 */
const DIAS_DO_CHAMADO_URGENTE = 2

const chamados: Fonte = {
  nome: 'Chamados',
  reguas: reguas('chamados'),
  async ler(banco, ambiente, hoje) {
    const [abertos, daEmpresa] = await Promise.all([
      banco.buscar<Chamado>(`orgs/${ambiente}/chamados`, { filtros: [['status', 'in', STATUS_EM_ABERTO]] }),
      lerDeQuemSaoOsPostos(banco, ambiente),
    ])
    return alcanca =>
      alcanca('chamados', abertos.filter(daEmpresa(alcanca))).map(({ id, titulo, status, criadoEm }): ItemAchado => {
        // A ticket whose creation date gives no day counts as opened today, so it never shows as
        // stalled.
        const desde = diaNoFuso(paraMs(criadoEm)) || hoje
        // Only the status `CHAMADO_ABERTO` can be stalled: a ticket in another of the open
        // statuses stays 'medio' however old it is.
        const parado = status === CHAMADO_ABERTO && (diasEntre(desde, hoje) ?? 0) > DIAS_DO_CHAMADO_URGENTE
        return {
          reguaId: 'operacoes.chamados',
          chave: id,
          texto: `${titulo} (${status.toLowerCase()} desde ${diaBr(desde)})`,
          gravidade: parado ? 'alto' : 'medio',
          desde,
        }
      })
  },
}

const correcoes: Fonte = {
  nome: 'Checklists',
  reguas: reguas('acoes-corretivas'),
  async ler(banco, ambiente, hoje) {
    const [abertas, daEmpresa] = await Promise.all([
      banco.buscar<AcaoDoChecklist>(`orgs/${ambiente}/checklists_acoes`, { filtros: [['status', '==', 'aberta']] }),
      lerDeQuemSaoOsPostos(banco, ambiente),
    ])
    // Being late does not depend on who looks, so it is worked out once, outside the function
    // called per person.
    const atrasadas = abertas.filter(acao => situacaoDaAcao(acao, hoje) === 'atrasada')
    return alcanca =>
      alcanca('checklists_acoes', atrasadas.filter(daEmpresa(alcanca))).map(
        (acao): ItemAchado => ({
          reguaId: 'operacoes.acoes-corretivas',
          chave: acao.id,
          texto: `${acao.itemNome} · ${localDaAcao(acao)} · prazo era ${diaBr(acao.prazo)}`,
          gravidade: acao.critico ? 'alto' : 'medio',
          desde: acao.prazo,
        }),
      )
  },
}

export const fontesDasOperacoes: readonly Fonte[] = [vagas, turnos, chamados, correcoes]
