/*
 * Checks a publication request and a new source for the map, giving for each field either a
 * Portuguese sentence or a falsy value. `errosDoPedido` needs the key's definition and the table
 * being replaced, because unit, dimensions and shape are judged against them. Where a field can
 * fail in several ways the checks are joined by `||`, so the first that fails is the one reported,
 * and later ones may rely on earlier ones having passed. The limit on clients is shared with the
 * form.
 */
import { foraDaFaixaDaBase } from '@/contador/valores/textosDoValor'
import {
  type DefinicaoDaChave,
  type DimensoesDaLinha,
  type EstagioDeLiberacao,
  NOMES_DAS_DIMENSOES,
  ROTULOS_DAS_DIMENSOES,
} from '@/data/base/linhas'
import { validarValorDaBase } from '@/data/base/valores'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { lerItemDaLc116 } from '@/faturamento/fiscal/municipios'
import { defeitoDaTabela, mesmaForma } from './tabelaDigitada'
import type { OrigemDoMapa } from './tipos'

/** O que se digita para confirmar: nenhum destes gestos se faz com um clique a mais. */
export const PALAVRAS = {
  publicar: 'PUBLICAR',
  avancar: 'PASSAR',
  desfazer: 'DESFAZER',
  incluir: 'INCLUIR',
  retirar: 'RETIRAR',
}

/**
 * Null means confirmed; case and outer spaces are ignored, so `publicar` passes.
 */
export const erroDaConfirmacao = (gesto: keyof typeof PALAVRAS, digitada: string): string | null =>
  digitada.trim().toUpperCase() === PALAVRAS[gesto] ? null : `Digite ${PALAVRAS[gesto]} para confirmar.`

export const MAXIMO_DE_CLIENTES = 20

export interface PedidoDePublicacao {
  chave: string
  dimensoes: DimensoesDaLinha
  valor: unknown
  vigencia: { inicio: string; fim: string | null }
  fontes: { url: string; consultadoEm: string }[]
  base_legal: { norma: string; dispositivo: string }[]
  efeitoImediato: boolean
  degrau: EstagioDeLiberacao
  ambientesDoDegrau: string[]
  confirmacao: string
  extracaoId: string | null
  indice: number | null
  /** A linha que quem publica via com este mesmo início, e que a dele substitui. */
  noLugarDe: string | null
}

/**
 * `canParse` goes first because `new URL` throws on malformed text.
 */
const ehEnderecoSeguro = (url: string) => URL.canParse(url) && new URL(url).protocol === 'https:'

/** Como as contas procuram o valor: escrito de outro jeito, nenhuma o acharia. */
const DIMENSOES_QUE_SE_PEDEM: Record<string, { oQue: string; serve: (texto: string) => boolean }> = {
  municipio_ibge: { oQue: 'o município (código IBGE, de 7 números)', serve: texto => /^\d{7}$/.test(texto) },
  subitem_lc116: { oQue: 'o subitem da LC 116 (como 11.02)', serve: texto => lerItemDaLc116(texto) === texto },
}

export const errosDosClientes = (degrau: EstagioDeLiberacao, ambientes: readonly string[]) =>
  degrau !== 'todos' &&
  ((!ambientes.length && 'Escolha os clientes que recebem.') ||
    (ambientes.length > MAXIMO_DE_CLIENTES && `Até ${MAXIMO_DE_CLIENTES} clientes.`))

/** `tabelaAtual` é a que se copiou; sem ela, a primeira de uma chave, não há com que comparar. */
export function errosDoPedido(
  pedido: PedidoDePublicacao,
  definicao: DefinicaoDaChave | undefined,
  tabelaAtual: unknown,
  hoje: Dia,
) {
  const { valor, vigencia, dimensoes, base_legal, fontes } = pedido
  const { inicio, fim } = vigencia
  const faltam =
    definicao?.dimensoes?.filter(nome => {
      const texto = String(dimensoes[nome] ?? '').trim()
      // The comparison with `false` matters: a dimension with no rule of its own gives undefined,
      // and there any non-empty text will do. With a rule, `330455` fails as a municipality for
      // having six digits.
      return !texto || DIMENSOES_QUE_SE_PEDEM[nome]?.serve(texto) === false
    }) ?? []
  // As contas do país inteiro achariam o valor de um só lugar.
  const sobra = NOMES_DAS_DIMENSOES.find(nome => dimensoes[nome] && !definicao?.dimensoes?.includes(nome))
  const defeito = definicao && validarValorDaBase(valor, definicao.unidade)
  const ehTabela = definicao?.unidade === 'tabela'
  // Percentages carry four decimal places, so the 1_000_000 ceiling is 100%. Days are compared as
  // text, which works because ISO dates sort in calendar order. For tables, a missing current one
  // is reported before shapes are compared.
  return {
    chave: !definicao && 'Escolha a informação.',
    dimensoes:
      (sobra && `Esta informação não depende de ${ROTULOS_DAS_DIMENSOES[sobra]}.`) ||
      (faltam.length > 0 && `Informe ${faltam.map(nome => DIMENSOES_QUE_SE_PEDEM[nome]?.oQue ?? nome).join(' e ')}.`),
    inicio:
      (!ehDiaIso(inicio) && 'Informe o dia em que começa a valer.') ||
      (inicio < hoje &&
        !pedido.efeitoImediato &&
        'A vigência começa no passado: marque “Efeito imediato” para as contas abertas mudarem já.'),
    fim: fim !== null && ((!ehDiaIso(fim) && 'O fim não é uma data.') || (fim < inicio && 'O fim é antes do início.')),
    valor:
      (defeito && `O valor ${defeito}.`) ||
      (definicao?.unidade === 'percentual' &&
        foraDaFaixaDaBase(valor, { min: 0, max: 1_000_000 }, 'percentual', inicio)) ||
      (ehTabela && !tabelaAtual && 'Não há tabela desta informação para copiar.') ||
      (ehTabela && !mesmaForma(valor, tabelaAtual) && 'A tabela não tem os mesmos campos da que vale hoje.') ||
      (ehTabela && defeitoDaTabela(valor)),
    norma: !base_legal.some(({ norma }) => norma.trim()) && 'Diga a norma: ela aparece ao lado do valor.',
    fontes: fontes.some(({ url }) => !ehEnderecoSeguro(url)) && 'O endereço da fonte precisa começar com “https://”.',
    ambientes: errosDosClientes(pedido.degrau, pedido.ambientesDoDegrau),
    confirmacao: erroDaConfirmacao('publicar', pedido.confirmacao),
  }
}

type NovaOrigem = Omit<OrigemDoMapa, 'id'>

/**
 * At least one dot is required, so `localhost` fails; so do upper-case letters, ports and paths,
 * since the last part is lower-case letters alone.
 */
const HOST = /^(?=.{4,253}$)([a-z0-9]([a-z0-9-]*[a-z0-9])?\.)+[a-z]{2,}$/

/**
 * The pattern alone would let `/../admin` through, hence the separate search for `..`. Proof of
 * the link is required for one level, but when given for another it must be https too.
 */
export const errosDaOrigem = ({ host, prefixo, nivel, orgao, vinculoProvado }: NovaOrigem) => ({
  host: !HOST.test(host) && 'Só o nome do site, como www.gov.br.',
  prefixo: (!/^\/[^\s?#]*$/.test(prefixo) || prefixo.includes('..')) && 'O começo do caminho, a partir da barra.',
  orgao: !orgao.trim() && 'Diga de que órgão é.',
  vinculoProvado:
    (nivel === 'oficial_hospedado_por_terceiro' &&
      !vinculoProvado &&
      'Mostre onde o órgão diz que este site é o dele.') ||
    (vinculoProvado && !ehEnderecoSeguro(vinculoProvado.url) && 'O endereço da prova precisa começar com “https://”.'),
})
