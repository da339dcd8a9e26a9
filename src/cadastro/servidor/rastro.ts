import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Colecoes } from '@nuvem/comum/colecoes'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { type Dados, ehMapa, type Valor } from '@nuvem/comum/valores'
import type { Banco, Registro, Transacao } from '@nuvem/servidor/banco'
import { tabelaDeAcesso } from '@/acesso'
import { CATALOGO_DE_CHAVES, colecaoDasReservas } from '@/data/chaves/catalogo'
import { COLECOES, nomeDoTipo } from '@/sessao/permissoes/colecoes'
import { aindaSeDescarta } from '../esocial/situacoes'

/**
 * Existem por causa da ficha, e saem com ela: a lotação, o rosto, os tamanhos de uniforme e a admissão que se preparou sozinha. Cada uma
 * diz de quem é.
 */
const PARTES_DA_FICHA: ReadonlyMap<string, string> = new Map([
  ['escalas', 'funcionarioId'],
  ['biometria', 'funcionarioId'],
  ['almox_pessoas', CAMPO_ID],
  ['esocial_por_gerar', 'funcionarioId'],
  ['esocial_eventos', 'referencia.funcionarioId'],
])
/** A própria ficha, o que só conta quem mexeu nela ou a quem pertence uma chave, e por onde andou, que vai com a conta. */
const FORA: ReadonlySet<string> = new Set([
  'logs',
  'equipe_localizacoes',
  'equipe_rastro',
  'funcionarios',
  ...Object.keys(CATALOGO_DE_CHAVES).map(colecaoDasReservas),
])

// Toda coleção que existe entra sozinha: nenhuma sala se esquece de contar como histórico.
const colecoes = [...new Set([...Object.keys(COLECOES), ...Object.keys(tabelaDeAcesso)])].flatMap(nome => {
  const { indices, copiaDe, historicoDe, esvazia } = tabelaDeAcesso[nome] ?? {}
  if (/[/*]/.test(nome) || copiaDe || historicoDe || FORA.has(nome)) return []
  // O que se esvazia pode falar da pessoa só por dentro, onde o índice não chega.
  return [{ nome, temIndice: !esvazia && indices?.some(([campo]) => campo === 'funcionarioId') }]
})

const PARTE_DO_ID = /__|_/

type TrocarTexto = (texto: string, de: string, para: string) => string

const trocarTexto: TrocarTexto = (texto, de, para) => (texto === de ? para : texto)

/**
 * Também o id que vai dentro de outro: o do evento que um lote leva ("S-1200_{pessoa}_2026-09"), a chave por onde se acham
 * os documentos de alguém ("ficha:{pessoa}"). Nos caminhos não: os arquivos ficam onde estão.
 */
export const trocarNasChaves: TrocarTexto = (texto, de, para) =>
  texto.includes(de) && !texto.includes('/')
    ? texto
        .split(/([_:|])/)
        .map(parte => trocarTexto(parte, de, para))
        .join('')
    : texto

/** O mesmo valor com um id no lugar do outro, em qualquer profundidade; o próprio valor, quando ele não aparece. */
export function trocarId(valor: Valor, de: string, para: string, trocar = trocarTexto): Valor {
  if (typeof valor === 'string') return trocar(valor, de, para)
  if (Array.isArray(valor)) {
    const trocados = valor.map(item => trocarId(item, de, para, trocar))
    return trocados.some((item, i) => item !== valor[i]) ? trocados : valor
  }
  if (!ehMapa(valor)) return valor
  const campos = Object.entries(valor as Dados)
  const trocados = campos.map(([campo, item]) => [trocar(campo, de, para), trocarId(item, de, para, trocar)] as const)
  return trocados.some(([campo, item], i) => campo !== campos[i]![0] || item !== campos[i]![1])
    ? Object.fromEntries(trocados)
    : valor
}

export interface Citacao {
  colecao: string
  caminho: string
  registro: Registro<Dados>
  /** O registro é desta pessoa; nos outros ela só aparece, ao lado de mais gente. */
  dela: boolean
  /** O id do documento é feito do id da pessoa. */
  noId: boolean
}

async function* citacoesNa(
  banco: Banco,
  orgId: string,
  { nome: colecao, temIndice }: (typeof colecoes)[number],
  pessoaId: string,
  trocar?: TrocarTexto,
): AsyncGenerator<Citacao> {
  const caminhoDaLista = caminhoDaColecao(orgId, colecao)
  // Com índice vai-se direto; sem ele lê-se tudo, e acha-se a pessoa também dentro de listas.
  const filtros = temIndice ? { filtros: [['funcionarioId', '==', pessoaId] as ['funcionarioId', '==', string]] } : {}
  for await (const pagina of banco.paginas<Dados>(caminhoDaLista, filtros))
    for (const registro of pagina) {
      const { id, ...dados } = registro
      const noId = id.split(PARTE_DO_ID).includes(pessoaId)
      const dela = noId || dados.funcionarioId === pessoaId
      if (dela || trocarId(dados, pessoaId, '', trocar) !== dados)
        yield { colecao, caminho: `${caminhoDaLista}/${id}`, registro, dela, noId }
    }
}

export interface Rastro {
  citacoes: Citacao[]
  /** As coleções que não se deixaram ler: sem elas não há veredito. */
  falhas: string[]
}

/** Tudo o que fala desta pessoa no ambiente, fora a própria ficha. */
export async function rastroDaPessoa(
  banco: Banco,
  orgId: string,
  pessoaId: string,
  trocar?: TrocarTexto,
): Promise<Rastro> {
  const rastro: Rastro = { citacoes: [], falhas: [] }
  for (const colecao of colecoes) {
    try {
      for await (const citacao of citacoesNa(banco, orgId, colecao, pessoaId, trocar)) rastro.citacoes.push(citacao)
    } catch {
      rastro.falhas.push(colecao.nome)
    }
  }
  return rastro
}

type DeQuemSeFala = Pick<Citacao, 'colecao' | 'registro'>

/** O governo não o tem, nem pode ter: ninguém o aprovou, retirou-se antes de ir, ou foi recusado. */
export function nuncaFoiAoGoverno({ colecao, registro }: DeQuemSeFala): boolean {
  if (colecao !== 'esocial_eventos') return false
  const evento = registro as unknown as Colecoes['esocial_eventos']
  const retirado = evento.situacao === 'descartado' || evento.situacao === 'cancelado'
  return retirado || (aindaSeDescarta(evento) && !evento.emDuvida)
}

export const ehHistorico = (citacao: DeQuemSeFala): boolean =>
  citacao.colecao === 'esocial_eventos' ? !nuncaFoiAoGoverno(citacao) : !PARTES_DA_FICHA.has(citacao.colecao)

export const lerPartesDaFicha = (t: Transacao, orgId: string, pessoaId: string) =>
  Promise.all(
    Array.from(PARTES_DA_FICHA, async ([colecao, campo]) => ({
      colecao,
      registros: await t.buscar(caminhoDaColecao(orgId, colecao), { filtros: [[campo, '==', pessoaId]] }),
    })),
  )

/** Visto de dentro da transação que apaga a ficha: o que se grave para ela enquanto isso faz a transação recomeçar. */
export async function temHistoricoAgora(t: Transacao, orgId: string, pessoaId: string): Promise<boolean> {
  const achados = await Promise.all(
    colecoes.map(({ nome, temIndice }) =>
      temIndice && !PARTES_DA_FICHA.has(nome)
        ? t.buscar(caminhoDaColecao(orgId, nome), { filtros: [['funcionarioId', '==', pessoaId]], limite: 1 })
        : [],
    ),
  )
  const partes = await lerPartesDaFicha(t, orgId, pessoaId)
  return (
    achados.some(({ length }) => length) ||
    partes.some(({ colecao, registros }) => registros.some(registro => ehHistorico({ colecao, registro })))
  )
}

/** As linhas e as versões de um registro grande ficam à parte, e têm o nome dele. */
const PARTES_DE_UM_REGISTRO = /(?:_(?:versoes|linhas|blocos|contas|lotes))+$/

function nomeDaColecao(colecao: string): string {
  if (colecao === 'usuarios') return 'acesso ao sistema'
  const doTodo = colecao.replace(PARTES_DE_UM_REGISTRO, '')
  const nome = [colecao, doTodo].map(nomeDoTipo).find(dito => dito !== colecao && dito !== doTodo)
  return nome ?? 'outro registro'
}

/** "férias (2), batida de ponto (140)". */
export function resumoDasCitacoes(citacoes: readonly Citacao[]): string {
  const porNome = new Map<string, number>()
  for (const { colecao } of citacoes) {
    const nome = nomeDaColecao(colecao)
    porNome.set(nome, (porNome.get(nome) ?? 0) + 1)
  }
  return Array.from(porNome, ([nome, n]) => `${nome} (${n})`).join(', ')
}

export const frasesDasFalhas = (falhas: readonly string[]): string[] =>
  falhas.map(colecao => `Não consegui conferir: ${nomeDaColecao(colecao)}.`)
