import {
  ANTERIORES,
  type CamposLembrados,
  camposLembrados,
  diaSeguinte,
  trechosMudados,
  type ValorAnterior,
} from './anteriores'
import { lugarDaColecao } from './caminhos'
import {
  CAMPO_ID,
  type ConsultaCrua,
  camposSeTocam,
  compararValores,
  type Filtro,
  iguais,
  passaNosFiltros,
} from './consulta'
import { ErroDaNuvem } from './erros'
import type { DadosCrus } from './valores'

export interface MudancaDeDocumento {
  id: string
  antes: DadosCrus | null
  depois: DadosCrus | null
  /** Quando se fez, pela hora do servidor: a de quando chegou, menos o que esperou no aparelho. Só nas regras de gravação. */
  feitaEmMs?: number
}

/** Em nome de quem se grava; sem ele, foi uma rotina do servidor. */
export interface AutorDaGravacao {
  uid: string
  nome: string
}

export interface HistoricoDeColecao {
  colecao: string
  /** O que guardar desta mudança: um registro, vários, ou nulo quando ela não conta nada. */
  contar: (mudanca: MudancaDeDocumento, autor: AutorDaGravacao | null, agora: number) => DadosCrus | DadosCrus[] | null
}

/** Muitos originais num registro só da cópia, que existe enquanto tiver algum. */
export interface Reuniao {
  /** O registro em que este original entra: o id e os campos que valem para todos os dele. Nulo: em nenhum. */
  em: (original: DadosCrus) => ({ id: string } & DadosCrus) | null
  /** O campo com a lista dos originais, sem ordem: cada um com o seu `id` e os campos copiados. */
  lista: string
  /** Por onde se acham, ao refazer a cópia, os originais que `em` aceita: com um índice, os outros nem se leem. */
  filtros?: readonly Filtro[]
  /** Outra coleção com registros para a mesma lista, e os mesmos campos. Os dela formam grupos à parte, com outros ids. */
  tambem?: { colecao: string } & Pick<Reuniao, 'em' | 'filtros'>
  /** Quem muda `em` muda este número, para que a cópia seja refeita. */
  versao?: number
}

/**
 * Outro registro do ambiente, como fica depois desta gravação, ou como era antes dela; ninguém o muda entre a resposta e o
 * commit.
 */
export type OutroRegistro = (colecao: string, id: unknown, quando?: 'antes') => DadosCrus | null

/** Os registros do ambiente que passam nos filtros, cada um com o seu `id`, como ficam depois desta gravação. */
export type Procura = <T = DadosCrus>(colecao: string, filtros: Filtro[]) => T[]

/** `campo` repete o `valor` do registro de `de` cujo id está em `por`, ou é o do próprio registro (`CAMPO_ID`). */
export interface CampoHerdado {
  campo: string
  de: string
  por: string
  valor: string
  /**
   * Fica o valor de quando o registro se gravou: o dono, ao mudar, não o leva junto, nem se completa o que já estava guardado.
   * Para o que se grava sem parar e não dura.
   */
  soAoGravar?: true
  /** O campo do registro com o dia, ou o mês, dele: o dono que mudou depois não o leva junto. */
  noDiaDe?: string
  /** Quantos dias para trás o dono que muda leva consigo, com `noDiaDe`: para o que são milhares por mês. */
  ultimosDias?: number
  /** O registro que fica com `por` em branco já não é de ninguém. Sem isto, continua a ser de quem era. */
  largaSemDono?: true
}

/**
 * O que cada sala declara de cada coleção sua, em `acesso.ts`. A página lê a mesma tabela para nem perguntar o que
 * seria recusado; quem decide é o servidor. Coleção que não está na tabela não se lê nem se grava.
 */
export interface RegraDaColecao<Ator> {
  le: (quem: Ator) => boolean
  /**
   * Filtros que toda leitura desta pessoa tem de trazer (o próprio cliente, a própria ficha). Sem eles, recusa.
   * `porId`: a pessoa diz os ids que quer. Onde o id é um segredo do aparelho, sabê-lo basta.
   */
  linhas?: (quem: Ator, porId: boolean) => Filtro[]
  /** A consulta que traz este filtro só pede o que é desta pessoa, e dispensa as linhas. Nulo: nada é seu. */
  suas?: (quem: Ator) => Filtro | null
  /** Quem só lê algumas linhas ainda grava a sua, que pode ser outra: `escreve` confere sozinho de quem ela é. */
  gravaForaDasLinhas?: true
  /**
   * Campos que esta pessoa não recebe, nem usa para filtrar ou ordenar. "dp/compras" vale só no documento "dp"; "!dp/compras",
   * em todos menos nele.
   */
  ocultos?: (quem: Ator) => readonly string[]
  /** Pode rodar mais de uma vez; nas primeiras, `outro` ainda responde nulo, e `procurar`, nada. */
  escreve: (quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro, procurar?: Procura) => boolean
  /** O que o servidor escreve em cada registro por quem o grava, diga a página o que disser em `pedidos`. */
  assina?: (quem: Ator, pedidos: DadosCrus) => DadosCrus
  /**
   * Um registro que dois aparelhos da mesma pessoa mudam sem se verem: dá os campos a gravar por cima do que o outro já gravou.
   * Corre em cada escrita, e é ela que tira o que só vem para comparar.
   */
  junta?: (guardado: DadosCrus | null, pedidos: DadosCrus) => DadosCrus
  /**
   * Quando uma pessoa é apagada do sistema, o registro que fala dela fica, sem estes campos. "itens.cpf" procura dentro
   * da lista, só nos itens que são dela.
   */
  esvazia?: readonly string[]
  /** O mesmo, onde o registro não fala da pessoa pela ficha. */
  esvaziaPelaConta?: readonly NomePelaConta[]
  /** Campos que só o servidor grava. */
  soServidor?: readonly string[]
  /** Campos que o servidor mantém iguais aos dos registros a que este pertence; ninguém mais os grava. */
  herda?: readonly CampoHerdado[]
  /**
   * Os campos cujo passado o servidor guarda no próprio registro, em `anteriores`, grave-os quem os gravar; mais ninguém o
   * escreve. A regra de gravação já o vê.
   */
  lembra?: CamposLembrados
  /** Esta coleção repete outra, só com estes campos; muda na mesma gravação que ela, e ninguém mais a grava. */
  copiaDe?: {
    colecao: string
    campos: readonly string[]
    reune?: Reuniao
    /** O que um campo que ela lembra já valeu, quando o original o conta de outro modo que em `anteriores`. */
    passado?: PassadoContado
  }
  /** Esta coleção conta cada mudança de outra, na mesma gravação; ninguém mais a grava. */
  historicoDe?: HistoricoDeColecao
  /**
   * Sequências de campos por onde se procura em coleções grandes: primeiro os comparados com "==", depois o da faixa
   * ou da ordem. "participantes[]" procura dentro da lista (array-contains). O que as pessoas escrevem num destes campos, ou num
   * que outros registros herdam, tem até 400 letras.
   */
  indices?: readonly (readonly string[])[]
  /** Os campos que guardam um papel inteiro: nos outros, um texto tem até 20.000 letras. */
  longos?: readonly string[]
}

export type PassadoContado = (original: DadosCrus) => readonly ValorAnterior[]

/**
 * O nome de uma pessoa num registro que só a conhece pela conta com que entrava: está em `saem`, e é dela quando a conta, ou
 * a ficha, está em `campo`. Com `de`, esse campo é o do registro de outra coleção cujo id está em `por`.
 */
export interface NomePelaConta {
  campo: string
  saem: readonly string[]
  de?: { colecao: string; por: string }
}

export type TabelaDeAcesso<Ator> = Readonly<Record<string, RegraDaColecao<Ator>>>

/**
 * O nome com que a coleção está na tabela. Numa subcoleção ("conversas/abc/mensagens") o id do meio vira "*"; as
 * coleções da raiz têm "/" na frente ("/espaco_uso"), para que a regra de uma coleção dos ambientes nunca abra a da
 * raiz que tenha o mesmo nome.
 */
export function nomeNaTabela({ ambiente, colecao }: { ambiente: string; colecao: string }): string {
  const nome = colecao
    .split('/')
    .map((parte, i) => (i % 2 ? '*' : parte))
    .join('/')
  return ambiente ? nome : `/${nome}`
}

/** A regra da coleção, dada pelo caminho inteiro. */
export const regraDaColecao = <Ator>(
  tabela: TabelaDeAcesso<Ator>,
  caminho: string,
): RegraDaColecao<Ator> | undefined => {
  const chave = nomeNaTabela(lugarDaColecao(caminho))
  return Object.hasOwn(tabela, chave) ? tabela[chave] : undefined
}

const valoresAceitos = ([, operador, valor]: Filtro): unknown[] => (operador === 'in' ? (valor as unknown[]) : [valor])

/** Se a consulta já se limita, por si, ao que o filtro obrigatório permite. */
const cobre = (consulta: ConsultaCrua, obrigatorio: Filtro): boolean =>
  consulta.filtros.some(f => {
    if (f[0] !== obrigatorio[0]) return false
    if (f[1] === obrigatorio[1] && compararValores(f[2], obrigatorio[2]) === 0) return true
    const aceitos = valoresAceitos(obrigatorio)
    return (
      (f[1] === '==' || f[1] === 'in') &&
      (obrigatorio[1] === '==' || obrigatorio[1] === 'in') &&
      valoresAceitos(f).every(v => aceitos.some(a => compararValores(a, v) === 0))
    )
  })

export const procuraPorId = (consulta: ConsultaCrua): boolean =>
  consulta.filtros.some(([campo, operador]) => campo === CAMPO_ID && (operador === '==' || operador === 'in'))

/** Dos filtros que toda leitura desta pessoa tem de trazer, os que a consulta ainda não traz. */
export const filtrosQueFaltam = <Ator>(
  regra: RegraDaColecao<Ator> | undefined,
  quem: Ator,
  consulta: ConsultaCrua,
): Filtro[] => {
  const suas = regra?.suas?.(quem)
  if (suas && cobre(consulta, suas)) return []
  return (regra?.linhas?.(quem, procuraPorId(consulta)) ?? []).filter(f => !cobre(consulta, f))
}

const semODocumento = (oculto: string): string => oculto.slice(oculto.indexOf('/') + 1)

function valeNoDocumento(oculto: string, id: string): boolean {
  const barra = oculto.indexOf('/')
  if (barra < 0) return true
  return oculto.startsWith('!') ? oculto.slice(1, barra) !== id : oculto.slice(0, barra) === id
}

export const ocultosDoDocumento = (ocultos: readonly string[], id: string): string[] =>
  ocultos.filter(oculto => valeNoDocumento(oculto, id)).map(semODocumento)

/** Quem não recebe um campo também não recebe o que ele já valeu. */
export function semOPassadoOculto(dados: DadosCrus, ocultos: readonly string[]): DadosCrus {
  const { [ANTERIORES]: anteriores, ...semPassado } = dados
  if (!Array.isArray(anteriores)) return dados
  // Onde o servidor não guarda o passado, uma página pode ter posto aqui outra coisa qualquer.
  const escondido = (um: Partial<ValorAnterior> | null) =>
    typeof um?.campo === 'string' && ocultos.some(oculto => camposSeTocam(um.campo!, oculto))
  const ficam = anteriores.filter(um => !escondido(um))
  return ficam.length ? { ...semPassado, [ANTERIORES]: ficam } : semPassado
}

/** Procurar pelo passado contaria o do campo oculto. */
const procuraNoPassadoOculto = (usados: readonly string[], ocultos: readonly string[], lembra?: CamposLembrados) =>
  usados.some(campo => camposSeTocam(campo, ANTERIORES)) &&
  camposLembrados(lembra).some(({ campo }) => ocultos.some(oculto => camposSeTocam(campo, semODocumento(oculto))))

export type VereditoDaLeitura =
  | { pode: false }
  /** `linhas`: filtros que cada documento achado ainda tem de passar, quando a busca é por id. */
  | { pode: true; linhas: Filtro[]; ocultos: readonly string[] }

export function vereditoDaLeitura<Ator>(
  regra: RegraDaColecao<Ator> | undefined,
  quem: Ator,
  consulta: ConsultaCrua,
): VereditoDaLeitura {
  if (!regra?.le(quem)) return { pode: false }
  const ocultos = regra.ocultos?.(quem) ?? []
  const usados = [...consulta.filtros.map(f => f[0]), ...consulta.ordem.map(o => o[0])]
  // Também pelo mapa que contém o campo oculto: comparar o mapa inteiro revelaria o que há dentro.
  if (usados.some(campo => ocultos.some(o => camposSeTocam(campo, semODocumento(o))))) return { pode: false }
  if (procuraNoPassadoOculto(usados, ocultos, regra.lembra)) return { pode: false }
  const faltam = filtrosQueFaltam(regra, quem, consulta)
  return faltam.length && !procuraPorId(consulta) ? { pode: false } : { pode: true, linhas: faltam, ocultos }
}

/** Quem só alcança alguns registros não toma para si, nem dá, os dias em que um deles era de quem não alcança. */
function recusarDiasAlheios(linhas: readonly Filtro[], { antes, depois }: MudancaDeDocumento): void {
  const aoAlcance = ([, operador, valor]: Filtro, doDia: unknown) =>
    passaNosFiltros([['doDia', operador, valor]], { id: '', dados: { doDia } })
  const alheios = trechosMudados(antes, depois).flatMap(({ campo, ate, era, ficou }) =>
    linhas.some(linha => linha[0] === campo && ![era, ficou].every(valor => aoAlcance(linha, valor))) ? ate : [],
  )
  if (!alheios.length) return
  const [ano, mes, dia] = diaSeguinte(alheios.sort().at(-1)!).split('-')
  const frase = `Antes de ${dia}/${mes}/${ano} este registro era de outra empresa, cliente ou posto, fora dos seus limites. Escolha uma data a partir desse dia.`
  throw new ErroDaNuvem('invalid-argument', frase, [{ mensagem: frase }])
}

/** Recusa o que mexe em campo do servidor, em linha alheia ou sem direito; os dois lados da mudança contam. */
export function podeEscrever<Ator>(
  regra: RegraDaColecao<Ator> | undefined,
  quem: Ator,
  mudanca: MudancaDeDocumento,
  outro: OutroRegistro = () => null,
  procurar?: Procura,
): boolean {
  if (!regra) return false
  const { id, antes, depois } = mudanca
  const mexeu = (campo: string) => !iguais(antes?.[campo] ?? null, depois?.[campo] ?? null)
  if (depois && regra.soServidor?.some(mexeu)) return false
  // Onde o servidor não guarda o passado, ninguém o inventa.
  if (depois && !regra.lembra && mexeu(ANTERIORES)) return false
  const linhas = (!regra.gravaForaDasLinhas && regra.linhas?.(quem, true)) || []
  if ([antes, depois].some(dados => dados && !passaNosFiltros(linhas, { id, dados }))) return false
  if (!regra.escreve(quem, mudanca, outro, procurar)) return false
  recusarDiasAlheios(linhas, mudanca)
  return true
}
