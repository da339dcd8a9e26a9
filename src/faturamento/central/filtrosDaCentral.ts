/*
 * Defines the filters of the billing screen and moves them between three forms: the query string,
 * the FiltrosDaCentral object and the removable chips. lerFiltrosDaUrl reads and checks the
 * address, gravarFiltrosNaUrl writes it back, chipsDosFiltros describes the active filters and
 * tirarChip takes one out by its key. The label tables for date types, statuses, origins and ages
 * also serve as the lists of words the URL may carry.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { chavesDe } from '@/data/empresa/chavesDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { ehNumero } from '../fatura/leitura'
import { ROTULOS_DA_SITUACAO, type SituacaoMostrada } from '../fatura/situacaoDaFatura'
import { type FaixaDeIdade, rotulosDaIdade } from '../fatura/vencimento'
import { ROTULOS_DO_TIPO_DE_ORIGEM, type TipoDeOrigem } from './origemDaFatura'

export const TIPOS_DE_DATA = {
  competencia: 'Competência',
  emissao: 'Emissão',
  vencimento: 'Vencimento',
  pagamento: 'Pagamento',
} as const

export const FILTROS_DE_CADASTRO = {
  cliente: 'Cliente',
  contrato: 'Contrato',
  posto: 'Posto',
  centro: 'Centro de custo',
  categoria: 'Categoria',
  cobrador: 'Cobrador',
} as const

export const FILTROS_DE_SIM_OU_NAO = {
  retencao: { rotulo: 'Retenção', sim: 'Com retenção', nao: 'Sem retenção' },
  credito: { rotulo: 'Nota de crédito', sim: 'Com nota de crédito', nao: 'Sem nota de crédito' },
  contestada: { rotulo: 'Contestação', sim: 'Contestada', nao: 'Não contestada' },
  anexo: { rotulo: 'NF anexada', sim: 'Com NF anexada', nao: 'Sem NF anexada' },
} as const

export const SEM_CATEGORIA = '-'

export type FiltroDeCadastro = keyof typeof FILTROS_DE_CADASTRO
export type SimOuNao = 'sim' | 'nao' | ''

/**
 * An empty string or list means no filter; the two amounts are in cents and use null for that,
 * because 0 is a valid limit.
 */
export interface FiltrosDaCentral
  extends Record<FiltroDeCadastro, string>,
    Record<keyof typeof FILTROS_DE_SIM_OU_NAO, SimOuNao> {
  q: string
  data: keyof typeof TIPOS_DE_DATA
  de: Dia
  ate: Dia
  situacoes: SituacaoMostrada[]
  origens: TipoDeOrigem[]
  valorMin: number | null
  valorMax: number | null
  aging: FaixaDeIdade | ''
}

/**
 * Values it does not recognise fall back to empty instead of raising an error. The ids of client,
 * contract and the like are not checked here, so chipsDosFiltros must cope with unknown ones.
 */
export function lerFiltrosDaUrl(parametros: URLSearchParams): FiltrosDaCentral {
  const texto = (nome: string) => parametros.get(nome) ?? ''
  const dia = (nome: string) => (ehDiaIso(texto(nome)) ? texto(nome) : '')
  const numero = (nome: string) => (ehNumero(texto(nome).trim()) ? Number(texto(nome)) : null)
  const simOuNao = (nome: string) => (['sim', 'nao'] as const).find(valor => valor === texto(nome)) ?? ''
  // Splits on commas, removes duplicates and keeps only own keys of the table. Object.hasOwn
  // matters: the in operator would accept an inherited name such as constructor.
  const conhecidas = <T extends object>(nome: string, tabela: T) =>
    [...new Set(texto(nome).split(','))].filter((palavra): palavra is keyof T & string =>
      Object.hasOwn(tabela, palavra),
    )
  return {
    q: texto('q').slice(0, 200),
    cliente: texto('cliente'),
    contrato: texto('contrato'),
    posto: texto('posto'),
    centro: texto('centro'),
    categoria: texto('categoria'),
    cobrador: texto('cobrador'),
    data: conhecidas('data', TIPOS_DE_DATA)[0] ?? 'competencia',
    de: dia('de'),
    ate: dia('ate'),
    situacoes: conhecidas('situacoes', ROTULOS_DA_SITUACAO),
    origens: conhecidas('origens', ROTULOS_DO_TIPO_DE_ORIGEM),
    retencao: simOuNao('retencao'),
    credito: simOuNao('credito'),
    contestada: simOuNao('contestada'),
    anexo: simOuNao('anexo'),
    valorMin: numero('valorMin'),
    valorMax: numero('valorMax'),
    aging: conhecidas('aging', rotulosDaIdade)[0] ?? '',
  }
}

/**
 * Reading an empty address gives the defaults, so they live in one place. The object is shared;
 * copy it before changing anything.
 */
export const SEM_FILTROS = lerFiltrosDaUrl(new URLSearchParams())

/** O que não é filtro continua no endereço. */
export function gravarFiltrosNaUrl(filtros: FiltrosDaCentral, atuais = new URLSearchParams()): URLSearchParams {
  const parametros = new URLSearchParams(atuais)
  // A page number from the previous filters may not exist in the new list.
  parametros.delete('pagina')
  const data = (filtros.de || filtros.ate) && filtros.data !== 'competencia' ? filtros.data : ''
  for (const [nome, valor] of Object.entries({ ...filtros, q: filtros.q.trim(), data })) {
    // Null and empty lists become an empty text and remove the parameter, 0 becomes '0' and stays,
    // and a list is joined with commas, the form lerFiltrosDaUrl splits.
    const texto = String(valor ?? '')
    if (texto) parametros.set(nome, texto)
    else parametros.delete(nome)
  }
  return parametros
}

export type NomesDosFiltros = Record<FiltroDeCadastro, (id: string) => string | undefined>

function intervalo(de: string, ate: string, desde: string): string {
  if (de && ate) return `${de} a ${ate}`
  return de ? `${desde} ${de}` : ate && `até ${ate}`
}

export function chipsDosFiltros(filtros: FiltrosDaCentral, nomes: NomesDosFiltros): { chave: string; texto: string }[] {
  // Under competencia the filter compares months, so the chip shows months even though de and ate
  // are days.
  const data = (dia: Dia) => dia && (filtros.data === 'competencia' ? mesBr(dia.slice(0, 7)) : diaBr(dia))
  const reais = (centavos: number | null) => (centavos === null ? '' : formatarCentavos(centavos))
  // An id without a name still gets a chip, otherwise the filter would act with no chip to remove
  // it by.
  const nomeDe = (campo: FiltroDeCadastro, id: string) =>
    id && (id === SEM_CATEGORIA ? 'sem' : nomes[campo](id) || 'não encontrado')
  const chip = (chave: string, valor: string, rotulo?: string) =>
    valor ? [{ chave, texto: rotulo ? `${rotulo}: ${valor}` : valor }] : []
  return [
    chip('q', filtros.q.trim() && `"${filtros.q.trim()}"`, 'Busca'),
    ...chavesDe(FILTROS_DE_CADASTRO).map(campo =>
      chip(campo, nomeDe(campo, filtros[campo]), FILTROS_DE_CADASTRO[campo]),
    ),
    chip('periodo', intervalo(data(filtros.de), data(filtros.ate), 'desde'), TIPOS_DE_DATA[filtros.data]),
    ...filtros.situacoes.map(situacao => chip(`situacoes:${situacao}`, ROTULOS_DA_SITUACAO[situacao])),
    ...filtros.origens.map(origem => chip(`origens:${origem}`, ROTULOS_DO_TIPO_DE_ORIGEM[origem], 'Origem')),
    ...chavesDe(FILTROS_DE_SIM_OU_NAO).map(campo => {
      const escolha = filtros[campo]
      return chip(campo, escolha && FILTROS_DE_SIM_OU_NAO[campo][escolha])
    }),
    chip('valor', intervalo(reais(filtros.valorMin), reais(filtros.valorMax), 'a partir de'), 'Valor'),
    chip('aging', filtros.aging && rotulosDaIdade[filtros.aging], 'Atraso'),
  ].flat()
}

/**
 * Returns a copy and leaves the given filters untouched. chave must be one made by
 * chipsDosFiltros: 'situacoes:vencida' removes just that word from the list, while 'periodo' and
 * 'valor' each clear a group of fields.
 */
export function tirarChip(filtros: FiltrosDaCentral, chave: string): FiltrosDaCentral {
  const [campo = '', palavra] = chave.split(':')
  if (campo === 'periodo') return { ...filtros, de: '', ate: '', data: 'competencia' }
  if (campo === 'valor') return { ...filtros, valorMin: null, valorMax: null }
  if (campo === 'situacoes' || campo === 'origens')
    return { ...filtros, [campo]: filtros[campo].filter(uma => uma !== palavra) }
  // The remaining keys name fields whose empty value is an empty string.
  return { ...filtros, [campo]: '' }
}
