/*
 * Builds the rows of the posts screen: which posts a person gets to see, who works there, how many
 * are expected and what is still pending. Clients and staffing are indexed once, then the posts
 * are filtered, turned into rows and sorted by name. What the person knows through `conhece`
 * decides both visibility and whether an expected headcount is shown.
 */
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import type { Cliente } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { enderecoDoPostoEmLinha } from '../cerca/enderecoDoPosto'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Lotacao, Posto, RiscoDoPosto } from '../tipos'
import { laudosDosPostosEmAtencao, textoDoLaudo } from './laudos'

/**
 * `grave` separates what is urgent, such as a report problem beyond "about to expire" or people
 * left in a closed post, from mere gaps in the registration.
 */
export interface PendenciaDoPosto {
  texto: string
  grave: boolean
}

export interface LinhaDoPosto {
  posto: Posto
  cliente: string
  endereco: string
  /** Só as ativas. */
  lotacoes: Lotacao[]
  /** Nenhum, se podem estar cobertos por quem não se vê. */
  previstos: number
  /** É das empresas que a pessoa vê. */
  conhecido: boolean
  pendencias: PendenciaDoPosto[]
}

/**
 * Each test answers true when the thing is missing, and the order here is the order on screen. An
 * empty `previstos` list counts as missing, just like none at all.
 */
const FALTAS: readonly [texto: string, falta: (posto: Posto) => boolean][] = [
  ['sem contrato', ({ contratoId }) => !contratoId],
  ['sem efetivo previsto', ({ previstos }) => !previstos?.length],
  ['sem cerca', ({ geo }) => !geo],
  ['sem endereço', ({ endereco }) => !enderecoDoPostoEmLinha(endereco)],
  ['endereço a conferir', ({ endereco }) => endereco?.origem === 'sugerido'],
  ['sem município para os feriados', ({ uf, municipio }) => !uf || !municipio],
]

interface Registros {
  postos: readonly Posto[]
  clientes: readonly Cliente[]
  escalas: readonly Lotacao[]
  riscos: ReadonlyMap<string, RiscoDoPosto>
  conhece: (posto: Posto) => boolean
}

export function listaDePostos({ postos, clientes, escalas, riscos, conhece }: Registros, hoje: Dia): LinhaDoPosto[] {
  // A post whose client is not among those received still gets a row, under "Sem cliente".
  const nomeDoCliente = new Map(clientes.map(({ id, nome }) => [id, nome]))
  const lotados = agruparPor(escalas.filter(lotacaoEmVigor), ({ postoId }) => postoId)
  /** Quem ficou num posto fechado não aparece na agenda, nem se lhe conta falta: recebe sem trabalhar até ir para outro. */
  const porMudar = (quantos: number): PendenciaDoPosto[] =>
    quantos ? [{ texto: `fechado, com ${pluralizar(quantos, 'pessoa', 'pessoas')} na equipe`, grave: true }] : []
  const pendencias = (posto: Posto): PendenciaDoPosto[] => [
    ...laudosDosPostosEmAtencao([posto], riscos, hoje).map(laudo => ({
      texto: textoDoLaudo(laudo, riscos.get(posto.id)?.laudo?.validoAte),
      grave: laudo.estado !== 'vencendo',
    })),
    ...FALTAS.filter(([, falta]) => falta(posto)).map(([texto]) => ({ texto, grave: false })),
  ]
  // O que ainda não tem contrato espera que lho deem: quem acabou de o criar tem de o achar.
  const aVista = (posto: Posto) => conhece(posto) || !posto.contratoId || lotados.has(posto.id)
  // `filter` yields a new array, so the sort leaves the caller's list alone. Quantities that are
  // not numbers add zero instead of turning the whole sum into NaN.
  return postos
    .filter(aVista)
    .map(posto => ({
      posto,
      conhecido: conhece(posto),
      cliente: nomeDoCliente.get(posto.clienteId) ?? 'Sem cliente',
      endereco: enderecoDoPostoEmLinha(posto.endereco),
      lotacoes: lotados.get(posto.id) ?? [],
      previstos: conhece(posto) ? somaDe(posto.previstos ?? [], ({ quantidade }) => Number(quantidade) || 0) : 0,
      pendencias: postoAtivo(posto) ? pendencias(posto) : porMudar(lotados.get(posto.id)?.length ?? 0),
    }))
    .sort((a, b) => compararTexto(a.posto.nome, b.posto.nome))
}

/**
 * With nothing expected, including posts the person doesn't know, the label gives just the
 * headcount: 3 people against 4 expected reads "3 de 4 previstos", against 0 it reads "os 3
 * colaboradores".
 */
export function rotuloDaEquipe({ posto: { nome }, lotacoes: { length: n }, previstos }: LinhaDoPosto): string {
  if (previstos) return `Ver a equipe de ${nome}: ${n} de ${previstos} previstos`
  return n === 1 ? `Ver o colaborador de ${nome}` : `Ver os ${n} colaboradores de ${nome}`
}
