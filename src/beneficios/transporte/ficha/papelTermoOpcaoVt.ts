/*
 * Builds the printed form on which an employee opts for the transport voucher or declines it. One
 * data object comes in; the route is priced from it, the sections are prepared as a record keyed
 * by name, and that record becomes the body that is wrapped in the final paper. The refusal flag
 * acts twice: it empties the route before anything is priced, and it later blanks the sections
 * that speak of cost and transport. The form reads no stored record and no clock, so the caller
 * supplies the fares, the integrations and the issue date.
 */
import type { TrechoDeVt } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import {
  assinaturasDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEmHtml } from '@/data/papel/html'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { formatarCnpj } from '@/data/texto/documento'
import { percentualEmTexto } from '@/data/texto/numeros'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import type { TarifaVt } from '../../tipos'
import { MODOS_DE_TRANSPORTE } from '../cartoes'
import { custoDiaDaRota } from '../cobrancas'
import { valorDoTrecho } from '../valeTransporte'

/**
 * Optional values may be missing: the identification table and the planned days then show a dash,
 * and the company name has its own chain of fallbacks.
 */
export interface DadosDoTermoOpcaoVt {
  empresa?: { nome?: string; cnpj?: string; endereco?: string } | null
  layout: Pick<IdentidadeVisual, 'nomeExibicao' | 'corPrimaria' | 'logoDataUrl'>
  colaborador: { nome: string }
  /** A declaração é a de quem o recusa, e não sai a rota que a ficha ainda guarde. */
  naoQuerOVale?: boolean
  enderecoResidencial?: string
  localTrabalho?: string
  trechos: readonly TrechoDeVt[]
  tabela: readonly TarifaVt[]
  /**
   * Typed from the calculator's own third parameter, so the form accepts exactly what
   * custoDiaDaRota accepts and follows it when that signature changes.
   */
  integracoes: Parameters<typeof custoDiaDaRota>[2]
  /**
   * Null, undefined and 0 all print as a dash, so a zero here reads as not known rather than as no
   * days.
   */
  diasPrevistos?: number | null
  descontoPct?: number
  emitidoEm: Date
}

const TIPO = 'termo-opcao-vt'
/**
 * A percentage, not a fraction. It applies only when descontoPct is undefined; an explicit 0 is
 * kept and printed.
 */
const DESCONTO_DA_LEI = 6
/** As da identificação, dos destaques e da declaração, além das dos trechos. */
const OUTRAS_LINHAS = 9

/**
 * The fare shown is for a single trip, with the trips in their own column: 470 centavos twice a
 * day prints R$ 4,70 and 2×, not 9,40. A mode with no label falls back to its raw code. The row is
 * raw markup, so the free text has to be escaped here.
 */
const linhaDoTrecho = (trecho: TrechoDeVt, tabela: readonly TarifaVt[]): string =>
  `<tr><td>${escaparHtml(MODOS_DE_TRANSPORTE[trecho.modo] ?? trecho.modo)}</td><td>${escaparHtml(trecho.descricao || '—')}</td><td class="dir">${dinheiroDoPapel(valorDoTrecho(trecho, tabela))}</td><td class="cen">${trecho.viagensDia || 0}×</td></tr>`

export function papelTermoOpcaoVt(dados: DadosDoTermoOpcaoVt): string {
  const { empresa, layout, colaborador, naoQuerOVale, enderecoResidencial, localTrabalho, tabela, integracoes } = dados
  const { diasPrevistos, descontoPct = DESCONTO_DA_LEI, emitidoEm } = dados
  // Emptied before pricing, so that the daily cost, the table rows and the density count all
  // follow the refusal even when the record still holds a route.
  const trechos = naoQuerOVale ? [] : dados.trechos
  // Uses || after trimming, so a name made only of spaces also falls through to the display name
  // and then to the generic word.
  const nomeDaEmpresa = empresa?.nome?.trim() || layout.nomeExibicao.trim() || 'Empresa'
  const cnpj = formatarCnpj(empresa?.cnpj)
  const vars = {
    colaborador: colaborador.nome,
    local: localTrabalho || '—',
    empresa: nomeDaEmpresa,
    emissao: diaBr(emitidoEm),
  }
  const texto = (chave: string) => textoDoPapel(TIPO, chave, vars)
  const porDia = custoDiaDaRota(trechos, tabela, integracoes)
  // The same trips at full fare, with no integration applied, kept only to compare with porDia.
  // Fares of 470 and 500 taken twice each give 1940; if an integration brings the day to 1710, the
  // highlight says so. Equal totals leave the note out.
  const cheio = trechos.reduce((soma, trecho) => soma + valorDoTrecho(trecho, tabela) * (trecho.viagensDia || 0), 0)
  const identificacao = [
    ['Empresa (razão social)', nomeDaEmpresa],
    ['CNPJ', cnpj],
    ['Colaborador(a)', colaborador.nome],
    ['Endereço residencial', enderecoResidencial],
    ['Local de trabalho', localTrabalho],
  ] as const

  const secoes = {
    destaques: destaquesDoPapel([
      {
        rotulo: 'Custo por dia',
        valor: dinheiroDoPapel(porDia),
        apoio: porDia < cheio ? 'já com a integração tarifária' : null,
      },
      { rotulo: 'Dias previstos no mês', valor: diasPrevistos ? String(diasPrevistos) : '—' },
      {
        rotulo: 'Desconto do colaborador',
        valor: `até ${percentualEmTexto(descontoPct)} do salário-base`,
        apoio: 'limitado ao custo real',
      },
    ]),
    identificacao: secaoDoPapel(
      texto('secaoIdentificacao'),
      tabelaDoPapel(
        [{ cabecalho: 'Campo', largura: '32%' }, { cabecalho: 'Informação' }],
        identificacao.map(
          ([campo, valor]) => `<tr><td><b>${escaparHtml(campo)}</b></td><td>${escaparHtml(valor || '—')}</td></tr>`,
        ),
      ),
    ),
    meios: secaoDoPapel(
      texto('secaoMeios'),
      tabelaDoPapel(
        [
          { cabecalho: 'Tipo', largura: '16%' },
          { cabecalho: 'Linha / serviço' },
          { cabecalho: 'Tarifa', largura: '18%', alinhamento: 'direita' },
          { cabecalho: 'Viagens por dia', largura: '18%', alinhamento: 'centro' },
        ],
        trechos.length
          ? trechos.map(trecho => linhaDoTrecho(trecho, tabela))
          : ['<tr><td colspan="4">Nenhum meio de transporte declarado.</td></tr>'],
      ),
    ),
    declaracao: secaoDoPapel(
      texto('secaoDeclaracao'),
      notaDoPapel(textoEmHtml(texto(naoQuerOVale ? 'declaracaoSemVale' : 'declaracao'))),
    ),
    assinaturas: assinaturasDoPapel([
      {
        rotuloVazio: colaborador.nome || 'Colaborador(a)',
        dicaVazio: 'Assinatura do(a) colaborador(a) e data',
      },
      {
        nome: nomeDaEmpresa,
        rotuloVazio: nomeDaEmpresa,
        dicaVazio: 'Assinatura do empregador e data',
      },
    ]),
  }
  // The blanks come after the spread so that they win over the filled sections. The keys stay in
  // the record, and the declaration needs no override because its text was already chosen by the
  // same flag.
  const queSaem = naoQuerOVale ? { ...secoes, destaques: '', meios: '' } : secoes
  const corpo = montarCorpoDoPapel(TIPO, queSaem, vars, assinante => assinaturasDoPapel([assinante]))
  return montarPapel({
    relatorio: TIPO,
    marca: {
      empresa: nomeDaEmpresa,
      cor: layout.corPrimaria,
      logoDataUrl: layout.logoDataUrl,
      sublinha: [cnpj && `CNPJ ${cnpj}`, empresa?.endereco].filter(Boolean).join('\n'),
    },
    titulo: texto('titulo'),
    identificacao: colaborador.nome || null,
    corpo,
    densidade: densidadePelasLinhas(trechos.length + OUTRAS_LINHAS),
    rodape: escaparHtml(texto('rodape')),
    tituloJanela: `Termo de opção de VT — ${colaborador.nome}`,
    emitidoEm,
  })
}
