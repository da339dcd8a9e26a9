/*
 * Turns a proposal read from a source, or nothing, into the state of the publication form, and
 * that state into the request for the server. `formularioDaPublicacao` fills the starting fields,
 * `valorDoFormulario` parses what was typed, and `pedidoDoFormulario` joins the parsed value with
 * the rest. Parsing has to come before the request, because the value there is an argument and
 * isn't read from the form. Until then the typed fields stay as text, with an empty string for
 * what is blank.
 */
import { lerValorDigitado } from '@/contador/valores/lerValorDigitado'
import type { DimensoesDaLinha, EstagioDeLiberacao } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { type LeituraDaFonte, type PropostaDaLeitura, semNotaNoFim } from './leitura'
import { MAXIMO_DE_CLIENTES, type PedidoDePublicacao } from './pedidoDePublicacao'
import { comFaixas, lerTabela, quantasFaixas } from './tabelaDigitada'

export interface FormularioDePublicacao {
  chave: string
  /** Nulas enquanto a informação está por escolher. */
  dims: DimensoesDaLinha | null
  /** A informação e o lugar vieram da leitura, e não se trocam. */
  dimsFixas: boolean
  valorTexto: string
  /** O que se digitou numa tabela, pela chave do caminho. */
  textosDaTabela: Record<string, string>
  /** Quantas faixas tem a tabela nova; nulo, as de hoje. */
  faixas: number | null
  inicio: string
  /**
   * Empty means no end, and becomes null in the request.
   */
  fim: string
  url1: string
  consultado1: string
  url2: string
  norma: string
  dispositivo: string
  efeitoImediato: boolean
  degrau: EstagioDeLiberacao
  ambientes: string[]
  confirmacao: string
  extracaoId: string | null
  indice: number | null
}

export function formularioDaPublicacao(
  leitura: LeituraDaFonte | null,
  proposta: PropostaDaLeitura | null,
  indice: number | null,
  hoje: Dia,
): FormularioDePublicacao {
  // Starts at `ficticio` with no clients and an empty confirmation, so a proposal alone isn't
  // enough to publish.
  return {
    chave: proposta?.chave ?? '',
    dims: proposta ? (proposta.dimensoes ?? {}) : null,
    dimsFixas: proposta !== null,
    valorTexto: semNotaNoFim(proposta?.valorTexto ?? ''),
    textosDaTabela: {},
    faixas: null,
    inicio: proposta?.vigencia.inicio ?? '',
    fim: proposta?.vigencia.fim ?? '',
    url1: leitura?.url ?? '',
    consultado1: (leitura && diaNoFuso(leitura.lidaEm)) || hoje,
    url2: '',
    norma: proposta?.norma ?? '',
    dispositivo: proposta?.dispositivo ?? '',
    efeitoImediato: false,
    degrau: 'ficticio',
    ambientes: [],
    confirmacao: '',
    extracaoId: leitura?.id ?? null,
    indice,
  }
}

/**
 * Past the maximum, `slice` drops the newest tick: with 20 chosen, a 21st leaves the list as it
 * was.
 */
export const escolherCliente = (escolhidos: readonly string[], id: string, marcado: boolean): string[] =>
  marcado ? [...escolhidos, id].slice(0, MAXIMO_DE_CLIENTES) : escolhidos.filter(outro => outro !== id)

export type ValorDoFormulario = { valor: unknown } | { erro: string }

export function valorDoFormulario(
  { valorTexto, textosDaTabela, faixas }: FormularioDePublicacao,
  unidade: string,
  tabelaAtual: unknown,
): ValorDoFormulario {
  if (unidade !== 'tabela') {
    const lido = lerValorDigitado(valorTexto, unidade)
    return lido.ok ? { valor: lido.valor } : { erro: lido.erro }
  }
  // A table is edited over a copy of the current one, so without it there are no fields to read.
  if (!tabelaAtual) return { erro: 'Preencha o valor.' }
  const { valor, erros } = lerTabela(comFaixas(tabelaAtual, faixas ?? quantasFaixas(tabelaAtual)), textosDaTabela)
  // Just the first message is passed on, even when several fields are wrong.
  const [erro] = Object.values(erros)
  return erro ? { erro } : { valor }
}

export function pedidoDoFormulario(
  form: FormularioDePublicacao,
  valor: unknown,
  noLugarDe: string | null,
  hoje: Dia,
): PedidoDePublicacao {
  // The second source has no date of its own and takes today's; a blank address is filtered out
  // below.
  const fontes = [
    { url: form.url1.trim(), consultadoEm: form.consultado1 || hoje },
    { url: form.url2.trim(), consultadoEm: hoje },
  ]
  return {
    chave: form.chave.trim(),
    dimensoes: form.dims ?? {},
    valor,
    vigencia: { inicio: form.inicio, fim: form.fim || null },
    fontes: fontes.filter(({ url }) => url),
    base_legal: [{ norma: form.norma, dispositivo: form.dispositivo }],
    efeitoImediato: form.efeitoImediato,
    degrau: form.degrau,
    ambientesDoDegrau: form.degrau === 'todos' ? [] : form.ambientes,
    confirmacao: form.confirmacao,
    extracaoId: form.extracaoId,
    indice: form.indice,
    noLugarDe,
  }
}
