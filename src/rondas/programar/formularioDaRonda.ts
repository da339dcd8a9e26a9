/*
 * Holds the rules of the patrol form apart from its screen: filling it from a saved patrol,
 * editing points and windows, validating, and producing the record to save. Numbers stay as typed
 * text while editing and become minutes or percentages on conversion. The functions return new
 * arrays and objects instead of changing the ones received. A save is meant to check errosDaRonda
 * first and then call registroDaRonda, which converts without validating; faltasDaRonda gives
 * warnings that do not block.
 */
import { ehHoraDigitada } from '@/data/ui/formulario/dataDigitada'
import { minutosDaHora } from '../baseamento/janelas'
import { semEtiquetaCadastrada } from '../fazer/confirmarPonto'
import type { AlertasDaBase, GuardaDaRonda, JanelaBase, PontoDeRonda, Ronda, TipoDeRonda } from '../tipos'
import { visivelA } from './quemVe'
import { ANTECIPACAO_PADRAO_MIN, ATRASO_PADRAO_MIN, DURACAO_PADRAO_MIN, ehPontoBase } from './rondaProgramacao'

/**
 * Default for two separate settings: the tolerance of a window and that of the base point alerts.
 */
const TOLERANCIA_PADRAO_MIN = 10
const REPETIR_PADRAO_MIN = 10
/**
 * Applied when the record is built, so the form can show a smaller number until then.
 */
const REPETIR_MINIMO_MIN = 5
const SILENCIO_PADRAO_MIN = 30

/**
 * Given to new points, and restored by the points editor when the radius is left blank.
 */
export const RAIO_PADRAO_M = 25

/** Uma janela enquanto se escreve; os números, como se digitam. */
export interface RascunhoDaJanela {
  inicio: string
  fim: string
  pontoIds: string[]
  /**
   * Blank becomes the default tolerance when the window is built.
   */
  toleranciaMin: string
  modo: 'fixo' | 'compartilhado'
  /**
   * Blank means no target, and the saved window then has no metaPct.
   */
  metaPct: string
}

/**
 * One shared object, including its pontoIds array, used by every form that starts. Edits must
 * replace it with a copy, or the next blank window would come up filled in.
 */
export const JANELA_EM_BRANCO: RascunhoDaJanela = {
  inicio: '',
  fim: '',
  pontoIds: [],
  toleranciaMin: '',
  modo: 'fixo',
  metaPct: '',
}

export interface FormularioDaRonda {
  nome: string
  tipo: TipoDeRonda
  /**
   * In this and the other id fields an empty string means none; the record turns it into null.
   */
  clienteId: string
  postoId: string
  funcionarioId: string
  guardas: GuardaDaRonda[]
  /**
   * An empty list is described to the user as every day.
   */
  diasSemana: number[]
  horarios: string[]
  /**
   * Text, so the field can be empty or half typed; the same goes for the other minute fields.
   */
  duracaoMin: string
  antecipacaoMin: string
  atrasoMin: string
  aoIniciar: boolean
  aoConcluir: boolean
  encerrarAutomatico: boolean
  inicioManual: 'todos' | 'designado'
  status: 'Ativo' | 'Inativo'
  checkpoints: PontoDeRonda[]
  janelasBase: JanelaBase[]
  /** A linha de acrescentar janela, e a que está aberta para editar. */
  janelaNova: RascunhoDaJanela
  /**
   * Null when no window is being edited. While it has a value, a base point patrol cannot be
   * saved.
   */
  janelaAberta: ({ id: string } & RascunhoDaJanela) | null
  alertaAtivo: boolean
  alertaToleranciaMin: string
  alertaRepetirMin: string
  avisarVigilante: boolean
  silencioMin: string
  supervisores: string[]
  resumoDiarioCliente: boolean
}

/**
 * Called without a patrol it gives a new route with the defaults. Most switches count as on when
 * the saved patrol lacks them, but the client's daily summary needs an explicit true.
 */
export function formularioDaRonda(ronda: Partial<Ronda> = {}): FormularioDaRonda {
  const { alertas, alertasBase } = ronda
  return {
    nome: ronda.nome ?? '',
    tipo: ronda.tipo ?? 'percurso',
    clienteId: ronda.clienteId ?? '',
    postoId: ronda.postoId ?? '',
    funcionarioId: ronda.funcionarioId ?? '',
    // De quem saiu do sistema só ficou o lugar.
    guardas: (ronda.guardas ?? []).filter(({ funcionarioId }) => funcionarioId),
    diasSemana: ronda.diasSemana ?? [],
    horarios: ronda.horarios ?? [],
    duracaoMin: String(ronda.duracaoMin ?? DURACAO_PADRAO_MIN),
    antecipacaoMin: String(alertas?.antecipacaoMin ?? ANTECIPACAO_PADRAO_MIN),
    atrasoMin: String(alertas?.atrasoMin ?? ATRASO_PADRAO_MIN),
    aoIniciar: alertas?.aoIniciar ?? true,
    aoConcluir: alertas?.aoConcluir ?? true,
    encerrarAutomatico: ronda.encerrarAutomatico ?? true,
    inicioManual: ronda.inicioManual ?? 'todos',
    status: ronda.status ?? 'Ativo',
    checkpoints: ronda.checkpoints ?? [],
    janelasBase: ronda.janelasBase ?? [],
    janelaNova: JANELA_EM_BRANCO,
    janelaAberta: null,
    alertaAtivo: alertasBase?.ativo !== false,
    alertaToleranciaMin: String(alertasBase?.toleranciaMin ?? TOLERANCIA_PADRAO_MIN),
    alertaRepetirMin: String(alertasBase?.repetirMin ?? REPETIR_PADRAO_MIN),
    avisarVigilante: alertasBase?.avisarVigilante !== false,
    silencioMin: String(alertasBase?.silencioJustificativaMin ?? SILENCIO_PADRAO_MIN),
    supervisores: alertasBase?.supervisores ?? [],
    resumoDiarioCliente: ronda.resumoDiarioCliente === true,
  }
}

/** Vazio, zero ou ilegível vale o de sempre. */
const minutosDigitados = (digitado: string, padrao: number, minimo = Number.NEGATIVE_INFINITY): number =>
  Math.max(minimo, Math.round(Number(digitado.replace(',', '.'))) || padrao)

// Os pontos

/** A ordem é a da lista. */
const emOrdem = (pontos: readonly PontoDeRonda[]): PontoDeRonda[] =>
  pontos.map((ponto, i) => (ponto.ordem === i + 1 ? ponto : { ...ponto, ordem: i + 1 }))

export function comOPonto(pontos: readonly PontoDeRonda[], { lat, lng }: { lat: number; lng: number }): PontoDeRonda[] {
  // The name is a suggestion based on the list's length, while the id identifies the point. The 0
  // is provisional: emOrdem replaces it with the place in the list.
  const novo = { id: crypto.randomUUID(), nome: `Ponto ${pontos.length + 1}`, lat, lng, raioM: RAIO_PADRAO_M, ordem: 0 }
  return emOrdem([...pontos, novo])
}

/**
 * The remaining points are renumbered, so removing the second of 1, 2, 3 leaves 1, 2.
 */
export const semOPonto = (pontos: readonly PontoDeRonda[], id: string): PontoDeRonda[] =>
  emOrdem(pontos.filter(ponto => ponto.id !== id))

/**
 * The target index refers to the list after the point has been taken out. Moving 0 to 1 in A, B, C
 * gives B, C and then B, A, C. The index de must exist, as the assertion does not check it.
 */
export const comOutroLugar = (pontos: readonly PontoDeRonda[], de: number, para: number): PontoDeRonda[] =>
  emOrdem(pontos.toSpliced(de, 1).toSpliced(para, 0, pontos[de]!))

// As janelas de um ponto base

const queExistem = (pontoIds: readonly string[], pontos: readonly Pick<PontoDeRonda, 'id'>[]): string[] =>
  pontoIds.filter(id => pontos.some(ponto => ponto.id === id))

/**
 * Each field holds a message or false. An end earlier than the start is accepted, because a window
 * may cross midnight: 22:00 to 06:00 is valid.
 */
export function errosDaJanela(
  { inicio, fim, pontoIds, modo }: RascunhoDaJanela,
  pontos: readonly Pick<PontoDeRonda, 'id'>[],
) {
  // Points may have been removed from the patrol after being marked in the window, so just the
  // existing ones are counted.
  const marcados = queExistem(pontoIds, pontos).length
  return {
    horario:
      (!(ehHoraDigitada(inicio) && ehHoraDigitada(fim)) && 'Preencha o horário: "Das" e "Às".') ||
      (inicio === fim && 'O início e o fim não podem ser o mesmo horário.'),
    pontos: marcados === 0 && 'Marque pelo menos um ponto.',
    modo:
      (modo === 'fixo' &&
        marcados > 1 &&
        'Ponto fixo cobra um ponto só. Desmarque os outros ou escolha "Compartilhado".') ||
      (modo === 'compartilhado' &&
        marcados < 2 &&
        'Compartilhado precisa de 2 ou mais pontos. Marque outro, ou escolha "Fixo".'),
  }
}

/**
 * Opposite of janelaDoRascunho. A window saved without a mode gets it from its points: two or more
 * read as shared, fewer as fixed.
 */
export const rascunhoDaJanela = (janela: JanelaBase): RascunhoDaJanela => ({
  inicio: janela.inicio,
  fim: janela.fim,
  pontoIds: janela.pontoIds,
  toleranciaMin: String(janela.toleranciaMin ?? TOLERANCIA_PADRAO_MIN),
  modo: janela.modo ?? (janela.pontoIds.length > 1 ? 'compartilhado' : 'fixo'),
  metaPct: janela.metaPct ? String(janela.metaPct) : '',
})

/**
 * The id comes from the caller, so the same conversion serves a new window and an edited one. The
 * ativa key is left out when undefined, since an absent value is not the same as false.
 */
export function janelaDoRascunho(rascunho: RascunhoDaJanela, id: string, ativa?: boolean): JanelaBase {
  // Capped at 100: "150" gives 100. Blank gives 0, and a result that is not above zero is left out
  // of the window.
  const metaPct = Math.min(100, minutosDigitados(rascunho.metaPct, 0))
  return {
    id,
    inicio: rascunho.inicio,
    fim: rascunho.fim,
    pontoIds: rascunho.pontoIds,
    toleranciaMin: minutosDigitados(rascunho.toleranciaMin, TOLERANCIA_PADRAO_MIN, 0),
    modo: rascunho.modo,
    ...(ativa !== undefined && { ativa }),
    ...(metaPct > 0 && { metaPct }),
  }
}

/**
 * Adding a day before taking the remainder keeps differences positive across midnight: 23:00 to
 * 06:00 is 360 - 1380 + 1440 = 420 minutes.
 */
const MINUTOS_DO_DIA = 24 * 60
type Horario = Pick<JanelaBase, 'inicio' | 'fim'>

/** Quantos minutos vão de uma hora à outra, passando da meia-noite se preciso. */
const minutosAte = (de: string, ate: string): number =>
  (minutosDaHora(ate) - minutosDaHora(de) + MINUTOS_DO_DIA) % MINUTOS_DO_DIA

/** O horário que cobre as duas; nulo quando não se tocam, ou quando juntas dariam o dia inteiro. */
export function horarioDasDuas(a: Horario, b: Horario): Horario | null {
  // Finds which window opens first on a circular clock. If b starts inside a, then a leads;
  // otherwise b does. For 01:00–03:00 and 23:00–02:00, b starts 1320 minutes after a, beyond its
  // 120, so the one from 23:00 leads.
  const [primeira, segunda] = minutosAte(a.inicio, b.inicio) < minutosAte(a.inicio, a.fim) ? [a, b] : [b, a]
  // From here on everything is measured in minutes from the first start, which removes midnight
  // from the comparisons.
  const espera = minutosAte(primeira.inicio, segunda.inicio)
  const daPrimeira = minutosAte(primeira.inicio, primeira.fim)
  const ateOFimDaSegunda = espera + minutosAte(segunda.inicio, segunda.fim)
  // A wait equal to the first duration means they merely meet, as 19:00–22:00 and 22:00–23:00 do
  // (180 and 180), and that is not an overlap. A full day is refused because its start and end
  // would be the same hour, which errosDaJanela rejects.
  if (espera >= daPrimeira || ateOFimDaSegunda >= MINUTOS_DO_DIA) return null
  // The later end wins, so a window contained in the other adds nothing: 01:00–06:00 within
  // 23:00–06:00 keeps the first one's end.
  return { inicio: primeira.inicio, fim: ateOFimDaSegunda > daPrimeira ? segunda.fim : primeira.fim }
}

/** A janela que já cobra este horário, ou parte dele. */
export const janelaNoMesmoHorario = (janelas: readonly JanelaBase[], nova: Horario): JanelaBase | undefined =>
  janelas.find(janela => janela.ativa !== false && horarioDasDuas(janela, nova))

/**
 * Comparing as text gives time order as long as hours have two digits, such as 09:00 before 19:00.
 */
const porInicio = (janelas: readonly JanelaBase[]): JanelaBase[] =>
  janelas.toSorted((a, b) => (a.inicio < b.inicio ? -1 : Number(a.inicio > b.inicio)))

/**
 * Removing the same id first makes this both an insertion and a replacement; the result is sorted
 * by start.
 */
export const comAJanela = (janelas: readonly JanelaBase[], nova: JanelaBase): JanelaBase[] =>
  porInicio([...janelas.filter(({ id }) => id !== nova.id), nova])

export function comAsDuasJuntas(
  janelas: readonly JanelaBase[],
  existente: JanelaBase,
  nova: RascunhoDaJanela,
): JanelaBase[] {
  // The Set removes points marked in both windows and keeps the existing ones first.
  const pontoIds = [...new Set([...existente.pontoIds, ...nova.pontoIds])]
  // Recomputed from the union, because two fixed windows with different points can no longer be
  // fixed once joined.
  const modo = pontoIds.length > 1 ? 'compartilhado' : 'fixo'
  // The existing window keeps its id, tolerance and target; those typed in the draft are
  // discarded. If the hours cannot be joined, spreading null adds nothing and the existing hours
  // remain.
  return comAJanela(janelas, { ...existente, ...horarioDasDuas(existente, nova), pontoIds, modo })
}

// Salvar

const comecou = ({ inicio, fim, pontoIds }: RascunhoDaJanela): boolean => !!(inicio || fim || pontoIds.length)

const erroNasJanelas = ({ janelaNova, janelaAberta, janelasBase, checkpoints }: FormularioDaRonda): string | false => {
  // Unfinished edits are reported before anything else, since saving would silently lose what was
  // typed.
  if (comecou(janelaNova))
    return 'Você preencheu um horário e não tocou em "Adicionar janela". Adicione (ou limpe os campos) e salve de novo.'
  if (janelaAberta)
    return `A janela ${janelaAberta.inicio || '?'}–${janelaAberta.fim || '?'} está aberta para editar. Toque em "Aplicar" (ou "Cancelar") e salve de novo.`
  // Checked before the points, because the test over an empty list would find no problem.
  if (!janelasBase.length) return 'Adicione pelo menos uma janela de horário (ex.: 19:00–22:00).'
  return (
    janelasBase.some(({ pontoIds }) => !queExistem(pontoIds, checkpoints).length) &&
    'Toda janela precisa de pelo menos um ponto marcado.'
  )
}

/**
 * Window errors are computed for base points alone, so a route can be saved even with a window
 * draft left half filled.
 */
export const errosDaRonda = (form: FormularioDaRonda) => ({
  nome: !form.nome.trim() && 'Dê um nome à ronda.',
  checkpoints: ehPontoBase(form)
    ? !form.checkpoints.length && 'Marque pelo menos 1 ponto base no mapa.'
    : form.checkpoints.length < 2 && 'Marque pelo menos 2 checkpoints no mapa.',
  janelas: ehPontoBase(form) && erroNasJanelas(form),
})

export interface DadosDoCadastro {
  /**
   * Null when the post has no known client; the record then stores null.
   */
  clienteDoPosto: (postoId: string) => string | null
  nomeDaPessoa: (funcionarioId: string) => string | null
}

/**
 * The minimum applies after the default: a repeat of 3 becomes 5, a blank one becomes 10.
 */
function alertasDaBase(form: FormularioDaRonda): AlertasDaBase {
  return {
    ativo: form.alertaAtivo,
    toleranciaMin: minutosDigitados(form.alertaToleranciaMin, TOLERANCIA_PADRAO_MIN, 0),
    repetirMin: minutosDigitados(form.alertaRepetirMin, REPETIR_PADRAO_MIN, REPETIR_MINIMO_MIN),
    avisarVigilante: form.avisarVigilante,
    silencioJustificativaMin: minutosDigitados(form.silencioMin, SILENCIO_PADRAO_MIN, 0),
    supervisores: form.supervisores,
  }
}

/** O cliente que veio do posto muda com ele: ficaria a ver as rondas de um lugar que já não é dele. */
export const noutroPosto = (
  { postoId, clienteId }: Pick<FormularioDaRonda, 'postoId' | 'clienteId'>,
  novo: string,
  { clienteDoPosto }: Pick<DadosDoCadastro, 'clienteDoPosto'>,
): Partial<FormularioDaRonda> => ({
  postoId: novo,
  ...(postoId && clienteId === clienteDoPosto(postoId) && { clienteId: '' }),
})

/**
 * A client chosen by hand takes precedence over the post's. Windows and base alerts are kept for
 * base points alone, so changing the type to route saves an empty window list. References to
 * removed points are dropped from the windows here, which is why a removal does not need to touch
 * them earlier.
 */
export function registroDaRonda(form: FormularioDaRonda, cadastro: DadosDoCadastro): Omit<Ronda, 'id'> {
  const ehBase = ehPontoBase(form)
  const registro = {
    nome: form.nome.trim(),
    tipo: form.tipo,
    clienteId: form.clienteId || (form.postoId && cadastro.clienteDoPosto(form.postoId)) || null,
    postoId: form.postoId || null,
    funcionarioId: form.funcionarioId || null,
    funcionarioNome: (form.funcionarioId && cadastro.nomeDaPessoa(form.funcionarioId)) || null,
    guardas: form.guardas,
    diasSemana: form.diasSemana,
    horarios: form.horarios.toSorted(),
    duracaoMin: minutosDigitados(form.duracaoMin, DURACAO_PADRAO_MIN),
    alertas: {
      antecipacaoMin: minutosDigitados(form.antecipacaoMin, ANTECIPACAO_PADRAO_MIN),
      atrasoMin: minutosDigitados(form.atrasoMin, ATRASO_PADRAO_MIN),
      aoIniciar: form.aoIniciar,
      aoConcluir: form.aoConcluir,
    },
    encerrarAutomatico: form.encerrarAutomatico,
    inicioManual: form.inicioManual,
    status: form.status,
    checkpoints: form.checkpoints,
    janelasBase: ehBase
      ? form.janelasBase.map(janela => ({ ...janela, pontoIds: queExistem(janela.pontoIds, form.checkpoints) }))
      : [],
    ...(ehBase && { alertasBase: alertasDaBase(form), resumoDiarioCliente: form.resumoDiarioCliente }),
  }
  // Computed last, from the normalised record, so that the audience matches the post and people
  // actually being saved.
  return { ...registro, visivelA: visivelA(registro) }
}

/** O que ainda falta a uma ronda que já se salvou. */
export function faltasDaRonda({ tipo, checkpoints, horarios }: Pick<Ronda, 'tipo' | 'checkpoints' | 'horarios'>) {
  // Base points depend on windows, which validation already requires, and do not use tags.
  if (ehPontoBase({ tipo })) return []
  const semEtiqueta = checkpoints.filter(semEtiquetaCadastrada).length
  const quantos = semEtiqueta === 1 ? '1 ponto de etiqueta está' : `${semEtiqueta} pontos de etiqueta estão`
  // Both warnings can apply at once; the filter drops the false entries, leaving an empty list
  // when nothing is missing.
  return [
    semEtiqueta > 0 &&
      `${quantos} sem a etiqueta cadastrada — até cadastrar, o vigilante confirma pelo QR e tira a foto.`,
    !horarios?.length &&
      'Atenção: SEM horários de volta, a ronda NÃO aparece no aparelho do vigilante. Adicione os horários para ativá-la.',
  ].filter(frase => !!frase) as string[]
}
