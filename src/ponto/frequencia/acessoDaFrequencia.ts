/*
 * Says who may read and write the attendance collections, how the server signs each write, and
 * which light copies feed the calculations. A write to pontos is signed first and judged
 * afterwards: bate accepts a new punch from a device, and corrige accepts what a person with the
 * right to edit types, changes or disregards. The copies take no direct writes; they are derived
 * from pontos, extras, lancamentos_previa and ocorrencias. An entry in frequencia_ajustes belongs
 * to one person and one day, and its id has to say both.
 */
import type { MudancaDeDocumento, RegraDaColecao, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { recusarSe } from '@nuvem/comum/erros'
import { camposMudados, ehCriacao, soMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { ehDiaIso } from '@/data/calendario/dias'
import { agoraEmISO, paraISO } from '@/data/calendario/fuso'
import { POR_MES, POR_VIRADA } from '@/escalas/batidas/batidasReunidas'
import {
  batidaSeCorrige,
  idDoAjuste,
  idDoCelular,
  idDoTabletSubstituido,
  ORDEM_DAS_BATIDAS,
  SITUACOES_LANCADAS,
} from '@/escalas/batidas/tiposDeBatida'
import { type Ator, atorPode, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { podeEditarPonto } from '@/sessao/permissoes/decidir'
import { camposSoDe } from '@/sessao/permissoes/leitores'
import type { PerfilDoTablet } from '../aparelhos/servidor/pareamentos'
import type { SituacaoLancada, TipoDeBatida } from '../tipos'
import { DIARIAS_POR_MES } from './diariasReunidas'
import { EXTRAS_PAGAS_POR_MES } from './folhasPagas'
import { LEITORES_DO_AJUSTE } from './leitores'

/**
 * These stamps are in each list of allowed fields below, so their change alone does not get a
 * write refused.
 */
const CARIMBOS = ['criadoEm', 'atualizadoEm', 'empresaDaPessoa', 'clienteDoPostoId']
const DE_TODA_BATIDA = [...CARIMBOS, 'funcionarioId', 'funcionarioNome', 'data', 'tipo', 'metodo']
const DA_DIGITADA = [...DE_TODA_BATIDA, 'lancadoPor']
const DO_CELULAR = [
  ...DE_TODA_BATIDA,
  'nsr',
  'hash',
  'confianca',
  'dispositivoId',
  'dispositivoNome',
  'dataRegisto',
  'chegouTarde',
  'postoId',
  'geo',
  'geolocalizacao',
  'distanciaM',
  'foraDoLocal',
]
/**
 * cobertura is here and not in the phone's list, so the same field passes from a tablet and is
 * refused from a phone.
 */
const DO_RELOGIO = [...DO_CELULAR, 'liveness', 'clienteId', 'clienteNome', 'foraDaEscala', 'cobertura']
/**
 * Counted in characters of the punch's JSON.
 */
const MAIOR_BATIDA = 4_000
const HORA_MS = 3_600_000
/** O relógio de um celular erra; um dia que ainda não chegou, ninguém o trabalhou. */
const MAIOR_ADIANTO_MS = HORA_MS
/** Sem sinal, uma batida espera no aparelho. Depois disto ainda vale, mas quem fecha a folha confere-a. */
const MAIOR_ESPERA_MS = 48 * HORA_MS

/** O celular de quem saiu ainda entrega, por este tempo, o que bateu longe do sinal nos últimos dias. */
const PARA_ENTREGAR_DE_QUEM_SAIU_MS = 7 * 24 * HORA_MS

/**
 * Negative for a punch ahead of the server's clock. A date that cannot be parsed gives NaN, which
 * fails the comparison in bate.
 */
const idadeDaBatida = ({ data }: DadosCrus): number => Date.now() - Date.parse(String(data))

export const corrigeOPonto = (quem: Ator): boolean => quem.isSuperAdmin || podeEditarPonto(quem.role, quem.permissoes)

/**
 * A falta asks for a right of its own, on top of the right to correct.
 */
export const podeLancarSituacao = (quem: Ator, situacao: unknown): boolean =>
  corrigeOPonto(quem) && (situacao !== 'falta' || atorPode(quem, 'pontoLancarFalta'))

const ehId = (valor: unknown): boolean => typeof valor === 'string' && /^[\w-]{1,200}$/.test(valor)

// Uma forma só de escrever o instante: os períodos se procuram comparando textos.
const temFormaDeBatida = (batida: DadosCrus): boolean =>
  ehId(batida.funcionarioId) &&
  ORDEM_DAS_BATIDAS.includes(batida.tipo as TipoDeBatida) &&
  !!batida.data &&
  paraISO(batida.data) === batida.data &&
  JSON.stringify(batida).length <= MAIOR_BATIDA

/**
 * Looks at the fields that changed, not at those present: an unlisted field that stays as it was
 * does no harm.
 */
const soTraz = (mudanca: MudancaDeDocumento, campos: readonly string[]): boolean =>
  camposMudados(mudanca).every(campo => campos.includes(campo))

/**
 * What an account may punch with. An empty id makes bate refuse, and a missing ateMs means no time
 * limit.
 */
interface AparelhoDeBater {
  id: unknown
  campos: readonly string[]
  /** Só as batidas feitas até este instante. */
  ateMs?: number
  /** Só as desta pessoa. */
  funcionarioId?: string | null | undefined
}

/**
 * Two limits apply, one on delivery and one on the punch itself. Someone blocked at noon on the
 * 10th can deliver until noon on the 17th, but only their own punches made up to the moment of the
 * block.
 */
function celularDeQuemSaiu({ perfil, uid }: Ator): AparelhoDeBater | null {
  const { ativo, bloqueadoNaSaida: ateMs, funcionarioId } = perfil ?? {}
  return !ativo && ateMs && funcionarioId && Date.now() - ateMs < PARA_ENTREGAR_DE_QUEM_SAIU_MS
    ? { id: idDoCelular(uid), campos: DO_CELULAR, ateMs, funcionarioId }
    : null
}

/**
 * A replaced tablet delivers under an id of its own, different from dispositivoId, which its
 * successor may be using. There is no delivery deadline here, just the limit on when the punch was
 * made.
 */
function tabletSubstituido({ perfil, uid }: Ator): AparelhoDeBater | null {
  const { dispositivoId, dispositivoTipo, substituidoEmMs } = (perfil ?? {}) as Partial<PerfilDoTablet>
  return dispositivoId && substituidoEmMs && dispositivoTipo !== 'eventos'
    ? { id: idDoTabletSubstituido(dispositivoId, uid), campos: DO_RELOGIO, ateMs: substituidoEmMs }
    : null
}

/** Em nome de que aparelho esta conta bate, e com que campos. Que o colaborador só bata por si, as linhas dele garantem. */
function aparelhoDe(quem: Ator): AparelhoDeBater | null {
  const { role, perfil, uid } = quem
  if (role === 'Dispositivo')
    return perfil?.dispositivoTipo === 'eventos' ? null : { id: perfil?.dispositivoId, campos: DO_RELOGIO }
  // The two exceptions come last, so an account with one of these roles punches by its current
  // role and without their time limits.
  return temPapel(quem, 'Admin', 'Operacional', 'Colaborador')
    ? { id: idDoCelular(uid), campos: DO_CELULAR }
    : (tabletSubstituido(quem) ?? celularDeQuemSaiu(quem))
}

function bate(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const aparelho = aparelhoDe(quem)
  // Accepting creations alone means that no device changes or deletes a punch, not even one it
  // made itself.
  if (!aparelho?.id || !ehCriacao(mudanca)) return false
  // The record arrives already signed, so dispositivoId and chegouTarde may be the server's
  // values. A chegouTarde still false at this point came from the client and is refused; absent or
  // true passes.
  const batida = mudanca.depois!
  return (
    soTraz(mudanca, aparelho.campos) &&
    temFormaDeBatida(batida) &&
    batida.metodo === 'facial' &&
    batida.dispositivoId === aparelho.id &&
    (!aparelho.funcionarioId || batida.funcionarioId === aparelho.funcionarioId) &&
    idadeDaBatida(batida) >= -MAIOR_ADIANTO_MS &&
    Date.parse(String(batida.data)) <= (aparelho.ateMs ?? Number.POSITIVE_INFINITY) &&
    (batida.chegouTarde ?? true) === true &&
    Number.isSafeInteger(batida.nsr) &&
    Number(batida.nsr) >= 1 &&
    /^[0-9A-F]{24}$/.test(String(batida.hash))
  )
}

function corrige(mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  // A numbered punch, or one that batidaSeCorrige rejects, keeps its content: all that may change
  // is the disregard mark, plus the stamps. A deletion has no depois, so it ends up refused here
  // too.
  if (antes && (antes.nsr || !batidaSeCorrige(antes))) {
    const desconsidera = !!depois?.desconsiderada && soMudou(mudanca, ['desconsiderada', ...CARIMBOS])
    recusarSe(desconsidera && !!antes.desconsiderada && 'Esta batida já foi desconsiderada.')
    return desconsidera
  }
  // From here on the punch has no number and may be corrected, so deleting it is allowed.
  if (!depois) return true
  // A correction always ends as a manual punch without an import batch. That is why
  // loteImportacaoId may change on an edit: it can be cleared, but not set. The type cannot
  // change; that takes deleting and typing again.
  return (
    temFormaDeBatida(depois) &&
    depois.metodo === 'manual' &&
    !depois.loteImportacaoId &&
    soTraz(mudanca, antes ? [...CARIMBOS, 'data', 'metodo', 'lancadoPor', 'loteImportacaoId'] : DA_DIGITADA)
  )
}

/** Pelo que a conta é hoje: o que já não pode ainda entra por uns dias, e a hora é o telefone que a diz. */
const batePor = (quem: Ator, funcionarioId: unknown): boolean =>
  quem.role === 'Dispositivo' ||
  temPapel(quem, 'Admin', 'Operacional') ||
  (!!funcionarioId && quem.perfil?.funcionarioId === funcionarioId)

/**
 * The fields returned here replace those the client asked for. The mark is tested before the nsr
 * because disregarding a numbered punch must sign the mark, and not renew its arrival time.
 */
function assinarBatida(quem: Ator, pedidos: DadosCrus): DadosCrus {
  const { nome } = quem
  if (pedidos.desconsiderada) return { desconsiderada: { por: nome, em: agoraEmISO() } }
  if (!pedidos.nsr) return { lancadoPor: nome }
  const substituido = tabletSubstituido(quem)
  // Two reasons to check a punch: it is over 48 hours old, or the account could not punch for that
  // person today. A replaced tablet escapes the second but not the first.
  const porConferir = idadeDaBatida(pedidos) > MAIOR_ESPERA_MS || !(substituido || batePor(quem, pedidos.funcionarioId))
  return {
    dataRegisto: { $m: 'hora' },
    ...(substituido && { dispositivoId: substituido.id }),
    ...(porConferir && { chegouTarde: true }),
  }
}

/**
 * Tying the id to person and day prevents two entries for the same day: Ana's for 12 January must
 * be ana_2026-01-12. Deleting asks only for the right to correct, even when the entry is a falta.
 */
const lancaODia = (quem: Ator, { id, depois }: MudancaDeDocumento): boolean =>
  depois
    ? podeLancarSituacao(quem, depois.status) &&
      SITUACOES_LANCADAS.includes(depois.status as SituacaoLancada) &&
      ehDiaIso(depois.data) &&
      id === idDoAjuste(String(depois.funcionarioId), depois.data)
    : corrigeOPonto(quem)

const SO_DO_DP = camposSoDe('dp', LEITORES_DO_AJUSTE)

const POR_PESSOA_E_DIA = [['funcionarioId', 'data'], ['data']]

/**
 * Common shape of the copies grouped by person and period. escreve refuses everyone, since an edit
 * made here would part the copy from its source.
 */
const reunidas = (
  colecao: 'pontos_do_mes' | 'pontos_da_virada' | 'diarias_do_mes' | 'extras_pagas_do_mes',
  copiaDe: Required<RegraDaColecao<Ator>>['copiaDe'],
): RegraDaColecao<Ator> => ({
  ...leituraDe(colecao),
  escreve: () => false,
  copiaDe,
  indices: [['funcionarioId', 'competencia'], ['competencia']],
})

/**
 * The copy by month and the one for the turn of the month carry the same fields, so a punch reads
 * alike from either.
 */
const DAS_BATIDAS = { colecao: 'pontos', campos: ['data', 'tipo', 'metodo', 'desconsiderada', 'chegouTarde'] }

export const acessoDaFrequencia: TabelaDeAcesso<Ator> = {
  pontos: {
    ...leituraDe('pontos'),
    // bate goes first, so someone who corrects can still punch with their own device. corrige can
    // refuse with its own message, and is reached only by those who hold the right.
    escreve: (quem, mudanca) => bate(quem, mudanca) || (corrigeOPonto(quem) && corrige(mudanca)),
    assina: assinarBatida,
    indices: [
      ...POR_PESSOA_E_DIA,
      ['postoId', 'data'],
      ['cobertura.postoId', 'data'],
      ['dispositivoId', 'nsr'],
      ['loteImportacaoId'],
      ['acertadaPor.loteId'],
    ],
  },
  // As contas leem estas cópias: são leves, e não dizem em que posto cada coisa aconteceu.
  pontos_do_mes: reunidas('pontos_do_mes', { ...DAS_BATIDAS, reune: POR_MES }),
  pontos_da_virada: reunidas('pontos_da_virada', { ...DAS_BATIDAS, reune: POR_VIRADA }),
  diarias_do_mes: reunidas('diarias_do_mes', {
    colecao: 'extras',
    campos: ['data', 'horario'],
    reune: DIARIAS_POR_MES,
  }),
  // Quem acompanha o banco de horas precisa saber quantas já se pagaram, e não por quanto.
  extras_pagas_do_mes: reunidas('extras_pagas_do_mes', {
    colecao: 'lancamentos_previa',
    campos: ['quantidadeMinutos'],
    reune: EXTRAS_PAGAS_POR_MES,
  }),
  ocorrencias_do_ponto: {
    ...leituraDe('ocorrencias_do_ponto'),
    // Unlike the grouped copies, this one has no reune: it is searched by person and day, like the
    // punches.
    escreve: () => false,
    copiaDe: {
      colecao: 'ocorrencias',
      campos: [
        'funcionarioId',
        'data',
        'dataFim',
        'horaInicio',
        'horaFim',
        'status',
        'folga',
        'aprovacao',
        'anuenciaEmpresa',
        'grupoId',
        'origem',
      ],
    },
    indices: POR_PESSOA_E_DIA,
  },
  frequencia_ajustes: {
    ...leituraDe('frequencia_ajustes'),
    // Whoever cannot read all of ocorrencias_detalhe still gets the entry, without the fields kept
    // for the 'dp'.
    ocultos: quem => (leColecaoInteira('ocorrencias_detalhe', quem) ? [] : SO_DO_DP),
    escreve: lancaODia,
    // Replaces any author the client sent; autoriaConferida records that the name came from the
    // server.
    assina: ({ uid, nome }) => ({ porUid: uid, porNome: nome, em: agoraEmISO(), autoriaConferida: true }),
    indices: POR_PESSOA_E_DIA,
  },
}
