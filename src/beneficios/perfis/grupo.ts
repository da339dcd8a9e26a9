/*
 * Prepares a group of employees to receive one benefit profile and words the change for the person
 * who confirms it. Employee records become flat candidates, the filter narrows them, and the
 * chosen people go into a summary whose result feeds the confirmation question. Filter and summary
 * classify a person against the target profile with the same function, so they agree as long as
 * both get the same existing profile ids. Nothing is saved here: the last text only reports
 * failures that the caller collected.
 */
import { normalizarNomeDeCargo } from '@/cadastro/cargos/nomeDeCargo'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto, pluralizar, textoAparado } from '@/data/texto/basico'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import type { PerfilBeneficio } from '../tipos'
import { competenciaAtual, nomeDoPerfil, perfisNaCompetencia } from './perfis'
import { valeNoMes } from './valoresDoPerfil'

export interface CandidatoAoPerfil {
  id: string
  nome: string
  cargo: string
  /** A chave do cargo: filtrar milhares não a refaz a cada tecla. */
  funcao: string
  empresaId: string
  perfilBeneficioId: string
  postoIds: string[]
  clienteIds: string[]
  ficha: Funcionario
}

/**
 * Normalises before the Set, so ids that differ only in what textoAparado removes count once, and
 * blank ones drop out.
 */
const distintos = (ids: readonly unknown[]): string[] => [...new Set(ids.map(textoAparado).filter(Boolean))]

export const emPessoas = (n: number): string => pluralizar(n, 'pessoa', 'pessoas')

export const candidatosAoPerfil = (
  fichas: readonly Funcionario[],
  alocacoes: ReadonlyMap<string, readonly { postoId: string; clienteId: string }[]>,
): CandidatoAoPerfil[] =>
  fichas
    .filter(ficha => ficha?.id)
    .map(ficha => {
      // The map is read with the id exactly as the record holds it, not the normalised one stored
      // below, so its keys must be in that same form. Someone without an allocation gets empty
      // lists and fails any filter by post or client.
      const onde = alocacoes.get(ficha.id) ?? []
      return {
        id: textoAparado(ficha.id),
        nome: textoAparado(ficha.nome) || 'Sem nome',
        cargo: textoAparado(ficha.cargo),
        funcao: normalizarNomeDeCargo(ficha.cargo),
        empresaId: textoAparado(ficha.empresaId),
        perfilBeneficioId: textoAparado(ficha.perfilBeneficioId),
        postoIds: distintos(onde.map(({ postoId }) => postoId)),
        clienteIds: distintos(onde.map(({ clienteId }) => clienteId)),
        ficha,
      }
    })

type Situacao = 'este' | 'sem' | 'outro' | 'apagado'
type ComPerfil = Pick<CandidatoAoPerfil, 'id' | 'perfilBeneficioId'>

/**
 * The order decides the result. A blank profile is settled first, so it never equals a blank
 * target. The target comes before the set lookup, so someone already on it is 'este' even when
 * that profile is absent from the existing ones.
 */
function situacaoFrenteAoAlvo(pessoa: ComPerfil, alvoId: string, existentes: ReadonlySet<string>): Situacao {
  const id = pessoa.perfilBeneficioId
  if (!id) return 'sem'
  if (id === alvoId) return 'este'
  return existentes.has(id) ? 'outro' : 'apagado'
}

/**
 * People whose profile was deleted are offered together with those who have none, because neither
 * group loses a working profile. The literal types kept by "as const" also define the accepted
 * values of perfilHoje.
 */
export const PERFIL_DE_HOJE = [
  { valor: 'sem', rotulo: 'Sem perfil', situacoes: ['sem', 'apagado'] },
  { valor: 'outro', rotulo: 'Com outro perfil', situacoes: ['outro'] },
  { valor: 'todos', rotulo: 'Todos', situacoes: ['este', 'sem', 'outro', 'apagado'] },
] as const

export interface FiltrosDoGrupo {
  funcao: string
  postoId: string
  clienteId: string
  empresaId: string
  perfilHoje: (typeof PERFIL_DE_HOJE)[number]['valor']
  busca: string
}

export const FILTROS_DO_GRUPO: FiltrosDoGrupo = {
  funcao: '',
  postoId: '',
  clienteId: '',
  empresaId: '',
  perfilHoje: 'sem',
  busca: '',
}

/**
 * An empty string in a filter means no restriction, and the filled ones must all match. The name
 * search runs last, over the people who passed, and also receives the job title as extra text.
 */
export function filtrarGrupo(
  candidatos: readonly CandidatoAoPerfil[],
  { funcao, postoId, clienteId, empresaId, perfilHoje, busca }: FiltrosDoGrupo,
  alvoId: string,
  existentes: ReadonlySet<string>,
): CandidatoAoPerfil[] {
  // An unknown perfilHoje finds no option and leaves the set empty, so nobody passes instead of
  // everybody.
  const situacoes = new Set<Situacao>(PERFIL_DE_HOJE.find(({ valor }) => valor === perfilHoje)?.situacoes)
  const passam = candidatos.filter(
    pessoa =>
      (!funcao || pessoa.funcao === funcao) &&
      (!postoId || pessoa.postoIds.includes(postoId)) &&
      (!clienteId || pessoa.clienteIds.includes(clienteId)) &&
      (!empresaId || pessoa.empresaId === empresaId) &&
      situacoes.has(situacaoFrenteAoAlvo(pessoa, alvoId, existentes)),
  )
  return buscarEOrdenar(passam, busca, ({ nome }) => nome, { extraDe: ({ cargo }) => cargo })
}

/** O transporte fica de fora: depende da rota de cada um. */
const estimativaMensal = (perfil: PerfilBeneficio | undefined): number =>
  perfil ? valeNoMes(perfil, 'VR') + valeNoMes(perfil, 'VA') : 0

export const PERFIL_APAGADO = 'perfil que não existe mais'

interface PedidoDoResumo {
  competencia?: Mes
  perfis: readonly PerfilBeneficio[]
  perfilAlvoId: string
  pessoas: readonly ComPerfil[]
}

export function resumoDoGrupo({ competencia = competenciaAtual(), perfis, perfilAlvoId, pessoas }: PedidoDoResumo) {
  // Rows without an id are dropped first, so a blank key can never pass for an existing profile.
  const doMes = mapaPorId(perfisNaCompetencia(perfis, competencia).filter(({ id }) => id))
  const existentes = new Set(doMes.keys())
  // Going through a map by id first makes a person who was picked twice count once in the totals
  // and the money.
  const porSituacao = agruparPor([...mapaPorId(pessoas).values()], pessoa =>
    situacaoFrenteAoAlvo(pessoa, perfilAlvoId, existentes),
  )
  const quantos = (situacao: Situacao) => porSituacao.get(situacao)?.length ?? 0
  const semPerfil = quantos('sem')
  const trocam = quantos('outro')
  const comPerfilApagado = quantos('apagado')
  // The lookup by perfilId cannot miss: 'outro' is given only to ids found in existentes, which
  // are the keys of doMes.
  const trocas = [...agruparPor(porSituacao.get('outro') ?? [], pessoa => pessoa.perfilBeneficioId)]
    .map(([perfilId, delas]) => ({
      perfilId,
      nome: nomeDoPerfil(doMes.get(perfilId)!),
      quantos: delas.length,
      apagado: false,
    }))
    .sort((a, b) => b.quantos - a.quantos || compararTexto(a.nome, b.nome))
  const deHoje = trocas.reduce((soma, troca) => soma + troca.quantos * estimativaMensal(doMes.get(troca.perfilId)), 0)
  // Added after the sort so that this row stays last whatever its count. Its people add nothing to
  // deHoje, since a deleted profile has no amounts to read.
  if (comPerfilApagado) trocas.push({ perfilId: '', nome: PERFIL_APAGADO, quantos: comPerfilApagado, apagado: true })
  // Those who already have the target are left out, so they do not affect the difference. With 3
  // people without a profile, 2 leaving one worth 30000 and a target worth 50000, the monthly
  // difference is 5 × 50000 − 60000 = 190000.
  const total = semPerfil + trocam + comPerfilApagado
  const valorNovoPorPessoaCentavos = estimativaMensal(doMes.get(perfilAlvoId))
  return {
    competencia,
    total,
    semPerfil,
    trocam,
    comPerfilApagado,
    trocas,
    valorNovoPorPessoaCentavos,
    jaTem: quantos('este'),
    diferencaMesCentavos: total * valorNovoPorPessoaCentavos - deHoje,
  }
}

export type ResumoDoGrupo = ReturnType<typeof resumoDoGrupo>

export function textoDaConfirmacao({ trocam, trocas, total }: ResumoDoGrupo, alvo: string): string {
  if (!trocam) return `Dar o perfil "${alvo}" a ${emPessoas(total)}? Ninguém troca de um perfil que existe.`
  // The deleted-profile row is skipped, so the listed quantities add up to trocam and not to
  // total.
  const grupos = trocas.flatMap(({ quantos, nome, apagado }) => (apagado ? [] : `${quantos} de "${nome}"`))
  return `${emPessoas(trocam)} ${trocam === 1 ? 'vai' : 'vão'} trocar de perfil (${grupos.join(', ')}) para "${alvo}". O VT sem rota e o VR/VA delas passam a sair pelo perfil novo no próximo pedido. Confirma a troca?`
}

const FALHAS_A_VISTA = 5

/**
 * Expects one entry in falhas per person not saved, because the success count is total minus its
 * length. With 7 failures the text shows 5 and ends with "… e mais 2".
 */
export function resultadoDoGrupo(alvo: string, total: number, falhas: readonly string[]): string {
  if (!falhas.length) return `Perfil "${alvo}" dado a ${emPessoas(total)}. Está no histórico de cada ficha.`
  const resto = falhas.length > FALHAS_A_VISTA ? ` … e mais ${falhas.length - FALHAS_A_VISTA}` : ''
  return `Perfil dado a ${total - falhas.length} de ${total}. Não gravou: ${falhas.slice(0, FALHAS_A_VISTA).join('; ')}${resto}`
}
