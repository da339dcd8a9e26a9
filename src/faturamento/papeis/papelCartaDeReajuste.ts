/*
 * Produces the letter telling a client that the monthly value of a contract is being adjusted by
 * an index. Amounts, percentage and start date arrive already decided; the code derives the
 * difference, the index window and the wording. A single set of variables fills the title, the
 * paragraphs and the body, so the same client, dates and percentage appear throughout the letter.
 */
import { type Dia, ehDiaIso, somarMeses } from '@/data/calendario/dias'
import { dataDoPapel, notaDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import {
  assinaturaDoBloco,
  colunasDeValor,
  diaDaGeracao,
  linhaDeTotal,
  linhaDeValor,
  rodapeDoPapelFinanceiro,
} from '@/data/papel/papelFinanceiro'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { comVirgula } from '@/data/texto/numeros'
import { paraCentavos } from '../fatura/leitura'
import { mesAnoDaCompetencia } from './faturaParaCliente'

const TIPO = 'carta-reajuste'

export interface DadosDaCartaDeReajuste {
  clienteNome: string
  contratoNumero: string
  contratoDescricao?: string | null
  indice: string
  percentual12m: number
  aPartirDe: Dia
  valorAtualCentavos: number
  valorNovoCentavos: number
  marca: MarcaDoPapel
}

/**
 * Names the twelve months before the adjustment, both ends included. With aPartirDe 2025-03-01 the
 * offsets -12 and -1 reach March 2024 and February 2025, so the starting month itself stays out. A
 * value that is not an ISO day gives a dash instead of going through month arithmetic.
 */
const janelaDoIndice = (aPartirDe: Dia): string =>
  ehDiaIso(aPartirDe) ? [-12, -1].map(meses => mesAnoDaCompetencia(somarMeses(aPartirDe, meses))).join(' a ') : '—'

export function papelCartaDeReajuste(carta: DadosDaCartaDeReajuste): string {
  const { clienteNome, contratoNumero, contratoDescricao, indice, marca } = carta
  const atual = paraCentavos(carta.valorAtualCentavos)
  const novo = paraCentavos(carta.valorNovoCentavos)
  const vars = {
    cliente: clienteNome,
    contrato: contratoNumero,
    indice,
    empresa: marca.empresa,
    janela: janelaDoIndice(carta.aPartirDe),
    percentual: comVirgula(carta.percentual12m),
    a_partir_de: dataDoPapel(carta.aPartirDe),
  }
  // The variables go in first and textoEmHtml converts the finished text, so values in vars must
  // be plain text, not already encoded HTML.
  const paragrafo = (chave: string) => secaoDoPapel('', `<p>${textoEmHtml(textoDoPapel(TIPO, chave, vars))}</p>`)
  const contrato = contratoDescricao ? `${contratoNumero} — ${contratoDescricao}` : contratoNumero
  // The middle row is the new value minus the current one, not the percentage applied again. From
  // 100000 to 105000 centavos it shows 5000, so the rows add up to the total even when the new
  // value was rounded. The percentage is just part of the label.
  const valores = [
    linhaDeValor('Valor mensal vigente', atual),
    linhaDeValor(`Reajuste (${indice} · ${vars.percentual}%)`, novo - atual),
    linhaDeTotal(`Novo valor mensal, a partir de ${vars.a_partir_de}`, novo),
  ]
  // O mês cobra-se inteiro pelo valor do último dia dele.
  const mesInteiro =
    ehDiaIso(carta.aPartirDe) && !carta.aPartirDe.endsWith('-01')
      ? `<p>A fatura de ${mesAnoDaCompetencia(carta.aPartirDe)} já vem inteira com o novo valor.</p>`
      : ''
  // The values section ends with the whole-month sentence when the start falls inside a month:
  // 2025-03-15 adds it, 2025-03-01 does not.
  const secoes = {
    referencia: notaDoPapel(
      `<b>Ao cliente:</b> ${escaparHtml(clienteNome)} · <b>Contrato:</b> ${escaparHtml(contrato)}`,
    ),
    abertura: paragrafo('abertura'),
    valores: secaoDoPapel('', tabelaDoPapel(colunasDeValor('Descrição'), valores) + mesInteiro),
    fechamento: paragrafo('fechamento'),
    assinatura: `${paragrafo('saudacao')}<div><div class="assin"><div class="risco"></div><b>${escaparHtml(marca.empresa)}</b></div></div>`,
  }
  return montarPapel({
    relatorio: TIPO,
    marca,
    titulo: textoDoPapel(TIPO, 'titulo', vars),
    identificacao: diaDaGeracao(),
    corpo: montarCorpoDoPapel(TIPO, secoes, vars, assinaturaDoBloco),
    rodape: rodapeDoPapelFinanceiro('Índice oficial — fonte: Banco Central do Brasil (SGS)'),
    tituloJanela: `Reajuste — ${contratoNumero}`,
  })
}
