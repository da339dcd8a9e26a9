/*
 * Holds the filters of the notes list and moves them between the URL, the list and the chips on
 * screen. `lerFiltrosDasNotas` turns the query string into a `FiltrosDasNotas` and
 * `gravarFiltrosDasNotas` writes it back. `notaPassaNosFiltros` tests one note against it, and
 * `chipsDosFiltrosDasNotas` gives each active filter a key that `semOChip` accepts to clear it. An
 * empty value means no filter throughout.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { normalizarTexto, soDigitos } from '@/data/texto/basico'
import { valorDaLista } from '../fatura/fatos'
import type { NotaFiscalServico as Nota } from '../tipos'
import { EM_ANDAMENTO, notaPresa, ROTULO_DA_SITUACAO } from './situacaoDaNota'
import type { SituacaoDaNota } from './tipos'

/**
 * The keys matter beyond the labels: `noPeriodo` adds `Em` to 'criada' or 'autorizada' to get the
 * name of the note's field.
 */
export const ROTULO_DA_DATA = { criada: 'Criada em', autorizada: 'Autorizada em', competencia: 'Competência' }

export interface FiltrosDasNotas {
  q: string
  situacoes: readonly SituacaoDaNota[]
  empresa: string
  cliente: string
  /** A que data o período se aplica. */
  data: keyof typeof ROTULO_DA_DATA
  de: string
  ate: string
  presas: boolean
  simuladas: '' | 'sim' | 'nao'
}

export interface NomesDasNotas {
  nomeDaEmpresa: (id: string) => string | undefined
  nomeDoCliente: (id: string) => string | undefined
}

/**
 * An empty `situacoes` lets every situation through, which is how the first tab shows all notes.
 */
export const ABAS_DAS_NOTAS: readonly { id: string; rotulo: string; situacoes: readonly SituacaoDaNota[] }[] = [
  { id: 'todas', rotulo: 'Todas', situacoes: [] },
  { id: 'autorizada', rotulo: 'Autorizadas', situacoes: ['autorizada'] },
  { id: 'andamento', rotulo: 'Em andamento', situacoes: EM_ANDAMENTO },
  { id: 'rejeitada', rotulo: 'Rejeitadas', situacoes: ['rejeitada'] },
  { id: 'cancelada', rotulo: 'Canceladas', situacoes: ['cancelada'] },
  { id: 'substituida', rotulo: 'Substituídas', situacoes: ['substituida'] },
]

const SITUACOES = Object.keys(ROTULO_DA_SITUACAO) as SituacaoDaNota[]

/**
 * The query string can hold anything, so a value that fails its check falls back to the default
 * instead of raising an error.
 */
export function lerFiltrosDasNotas(busca: URLSearchParams): FiltrosDasNotas {
  const ler = (chave: string) => busca.get(chave) ?? ''
  const id = (chave: string) => (/^[\w-]{1,80}$/.test(ler(chave)) ? ler(chave) : '')
  const dia = (chave: string) => (ehDiaIso(ler(chave)) ? ler(chave) : '')
  // Repeated and unknown situations vanish: 'rejeitada,x,rejeitada' gives just 'rejeitada'.
  const situacoes = [...new Set(ler('sit').split(','))].flatMap(uma => valorDaLista(SITUACOES, uma) ?? [])
  // `ver` is a shortcut: 'rejeitadas' counts only when `sit` brought no valid situation, and
  // 'presas' switches on the same flag as `presas=1`.
  return {
    q: ler('q').slice(0, 80),
    situacoes: !situacoes.length && ler('ver') === 'rejeitadas' ? ['rejeitada'] : situacoes,
    empresa: id('emp'),
    cliente: id('cli'),
    data: valorDaLista(['autorizada', 'competencia'] as const, ler('data')) ?? 'criada',
    de: dia('de'),
    ate: dia('ate'),
    presas: ler('presas') === '1' || ler('ver') === 'presas',
    simuladas: valorDaLista(['sim', 'nao'] as const, ler('sim')) ?? '',
  }
}

/**
 * Reading an empty query gives the defaults, so they cannot drift from the reader.
 */
export const SEM_FILTROS = lerFiltrosDasNotas(new URLSearchParams())

export function gravarFiltrosDasNotas(filtros: FiltrosDasNotas, atual: URLSearchParams): URLSearchParams {
  // Works on a copy, and parameters that are not filters survive.
  const busca = new URLSearchParams(atual)
  // Defaults are written as '' and so removed from the URL. `ver` is always cleared, or it would
  // bring a removed filter back; `pagina` goes too, as it belonged to the previous result.
  const valores = {
    q: filtros.q.trim() && filtros.q,
    sit: filtros.situacoes.join(','),
    emp: filtros.empresa,
    cli: filtros.cliente,
    data: filtros.data === 'criada' ? '' : filtros.data,
    de: filtros.de,
    ate: filtros.ate,
    presas: filtros.presas ? '1' : '',
    sim: filtros.simuladas,
    ver: '',
    pagina: '',
  }
  for (const [chave, valor] of Object.entries(valores))
    if (valor) busca.set(chave, valor)
    else busca.delete(chave)
  return busca
}

function noPeriodo(nota: Nota, { data, de, ate }: FiltrosDasNotas): boolean {
  if (!de && !ate) return true
  // A competence counts as the first day of its month, so 2024-05 is outside a period starting on
  // 2024-05-02. ISO days compare correctly as text, and an empty `de` sorts before them all; an
  // empty `ate` would not, hence its own test. A note without a valid date fails once a period is
  // set.
  const dia = data === 'competencia' ? `${nota.competencia}-01` : diaNoFuso(nota[`${data}Em`])
  return ehDiaIso(dia) && dia >= de && (!ate || dia <= ate)
}

/** Normalizar o texto de milhares de notas a cada tecla pesaria; uma nota que muda é outro objeto. */
const textos = new WeakMap<Nota, { cliente: string | undefined; texto: string }>()

function textoDaNota(nota: Nota, cliente: string | undefined): string {
  // The client's name comes from outside the note and can change without it, so it is checked
  // before the stored text is reused.
  const guardado = textos.get(nota)
  if (guardado && guardado.cliente === cliente) return guardado.texto
  const { numeroNfse, numeroDps, chaveAcesso, tomador, descricao } = nota
  const texto = normalizarTexto(
    [numeroNfse, numeroDps, chaveAcesso, tomador.nome, tomador.documento, cliente, descricao].join(' '),
  )
  textos.set(nota, { cliente, texto })
  return texto
}

function casaComABusca(texto: string, q: string): boolean {
  // Digits alone are tried too, so a number typed with punctuation finds one stored without it.
  // Fewer than three would match almost any note.
  const digitos = soDigitos(q)
  return texto.includes(normalizarTexto(q)) || (digitos.length >= 3 && texto.includes(digitos))
}

export function notaPassaNosFiltros(
  nota: Nota,
  filtros: FiltrosDasNotas,
  { agoraIso, nomeDoCliente }: { agoraIso: string } & Pick<NomesDasNotas, 'nomeDoCliente'>,
): boolean {
  const { q, situacoes, empresa, cliente, presas, simuladas } = filtros
  // The text search comes last, so the text is built only for notes that passed the other filters.
  return (
    (!situacoes.length || situacoes.includes(nota.situacao)) &&
    (!empresa || nota.empresaId === empresa) &&
    (!cliente || nota.clienteId === cliente) &&
    (!presas || notaPresa(nota, agoraIso)) &&
    (!simuladas || !!nota.simulada === (simuladas === 'sim')) &&
    noPeriodo(nota, filtros) &&
    (!q.trim() || casaComABusca(textoDaNota(nota, nomeDoCliente(nota.clienteId)), q))
  )
}

export function chipsDosFiltrosDasNotas(
  filtros: FiltrosDasNotas,
  nomes: NomesDasNotas,
): { chave: string; texto: string }[] {
  const { q, situacoes, empresa, cliente, data, de, ate, presas, simuladas } = filtros
  const periodo = [de && `de ${diaBr(de)}`, ate && `até ${diaBr(ate)}`].filter(Boolean).join(' ')
  // The period is a single chip under the key 'de', while each situation has its own 'sit:' key.
  return [
    { chave: 'q', texto: q.trim() && `"${q.trim()}"` },
    ...situacoes.map(situacao => ({ chave: `sit:${situacao}`, texto: ROTULO_DA_SITUACAO[situacao] })),
    {
      chave: 'empresa',
      texto: empresa && `Empresa: ${nomes.nomeDaEmpresa(empresa) || seNaoVeio('empresas', 'removida')}`,
    },
    {
      chave: 'cliente',
      texto: cliente && `Tomador: ${nomes.nomeDoCliente(cliente) || seNaoVeio('clientes', 'removido')}`,
    },
    { chave: 'de', texto: periodo && `${ROTULO_DA_DATA[data]} ${periodo}` },
    { chave: 'presas', texto: presas ? 'Presas na prefeitura' : '' },
    { chave: 'simuladas', texto: simuladas && (simuladas === 'sim' ? 'Só simuladas' : 'Sem as simuladas') },
  ].filter(({ texto }) => texto)
}

export function semOChip(filtros: FiltrosDasNotas, chave: string): FiltrosDasNotas {
  if (chave.startsWith('sit:'))
    return { ...filtros, situacoes: filtros.situacoes.filter(uma => `sit:${uma}` !== chave) }
  // The period chip stands for both ends, so both are cleared; `data` keeps its choice.
  if (chave === 'de') return { ...filtros, de: '', ate: '' }
  return { ...filtros, [chave]: SEM_FILTROS[chave as keyof FiltrosDasNotas] }
}
