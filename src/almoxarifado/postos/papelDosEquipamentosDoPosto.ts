/*
 * Builds the printable sheet of one post's equipment, in an internal or a customer version, and
 * returns it as one string. The caller brings rows already crossed with the promises made for
 * shortages, and a summary; the only sums made here are the expected and overdue totals. The rows
 * feed the main table, whose last column depends on the version, while consumables go to a table
 * of their own. Since the seal and two of the highlights come from the summary and the table from
 * the rows, both must describe the same post at the same moment, or the sheet contradicts itself.
 */
import type { Dia } from '@/data/calendario/dias'
import { dataHoraBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import {
  assinaturasDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  notaDoPapel,
  secaoDoPapel,
} from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, negrito } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { type ColunaDeRegistros, letraMiuda, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import type { BemPrevisto, Posto } from '@/escalas/tipos'
import { dataCurtaDaFalta, faltaDaLinha, promessaVencida, rotulosDosMotivosDeFalta } from '../conferir/patrimonioFaltas'
import type { PromessaDeFalta } from '../tipos'
import { type EstadoDaLinha, estadoDaLinha, type LinhaCruzada, motivoDosParados, textoDoEstado } from './estadoDaLinha'
import type { FonteDosNumeros, ResumoDoPosto } from './patrimonioPosto'

const TRACO = '—'
const AMBAR = '#b45309'
const VERDE = '#047857'
/**
 * Keyed by the full state type, so a state added there without a colour here fails type checking.
 */
const COR_DO_ESTADO: Readonly<Record<EstadoDaLinha, string>> = {
  'fora-do-previsto': '#475569',
  completo: VERDE,
  vencido: '#b91c1c',
  'sem-justificativa': AMBAR,
  justificado: '#a16207',
}

export interface EquipamentosDoPosto {
  versao: 'interna' | 'cliente'
  /** Na via do cliente, as datas em que se promete repor. */
  incluirPrazos?: boolean
  linhas: readonly LinhaCruzada[]
  consumo: readonly BemPrevisto[]
  posto: Pick<Posto, 'nome'>
  clienteNome?: string | null
  /**
   * The counts and the statement of where they come from travel in one object, usually the results
   * of resumoDoPosto and fonteDosNumeros spread together.
   */
  resumo: Pick<ResumoDoPosto, 'reais' | 'faltando'> & FonteDosNumeros
  marca: MarcaDoPapel
  responsavel?: string | null
  hojeISO: Dia
  agoraMs: number
}

/**
 * The colour follows the row's state, not the words passed in, so both versions share it while
 * printing different text. The text is escaped here, so callers pass it raw.
 */
const naCorDoEstado = (linha: LinhaCruzada, texto: string): string =>
  `<span style="color:${COR_DO_ESTADO[estadoDaLinha(linha)]}">${escaparHtml(texto)}</span>`

/**
 * One unit promised for 20 March, read on 10 March, gives "1× Compra aprovada — até 20/03, por
 * Marta (nota 5)". Once the deadline has lapsed, "até" becomes "VENCEU". A reason without a label
 * prints its raw code, a missing author prints a dash, and zero postponements or an empty detail
 * add nothing.
 */
function textoDaPromessa(promessa: PromessaDeFalta, hoje: Dia): string {
  const { quantidade, motivo, prazo, porNome, adiamentos, detalhe } = promessa
  const quando = `${promessaVencida(promessa, hoje) ? 'VENCEU' : 'até'} ${dataCurtaDaFalta(prazo, hoje)}`
  const adiado = adiamentos ? ` · já adiado ${adiamentos}×` : ''
  return `${quantidade}× ${rotulosDosMotivosDeFalta[motivo] ?? motivo} — ${quando}, por ${porNome || TRACO}${adiado}${detalhe ? ` (${detalhe})` : ''}`
}

/**
 * Stacks three layers: the coloured state, the promises joined by bars, and the units out of use
 * with their reason. Names and reasons appear here, so this text must stay out of the customer
 * version.
 */
const situacaoInterna = (linha: LinhaCruzada, hoje: Dia): string =>
  naCorDoEstado(linha, textoDoEstado(linha, hoje)) +
  letraMiuda(linha.promessas.map(promessa => textoDaPromessa(promessa, hoje)).join(' | ')) +
  letraMiuda(linha.indisponivel > 0 && `${linha.indisponivel} ${motivoDosParados(linha)}`)

/**
 * Reduces the row to "em reposição" or "completo", so that neither the reason for a shortage nor
 * who recorded it reaches the customer. New details belong in situacaoInterna unless the customer
 * may read them.
 */
function situacaoParaOCliente(linha: LinhaCruzada, incluirPrazos: boolean | undefined, hoje: Dia): string {
  const { prazoMaisProximo, justificados, indisponivel } = linha
  // A date is printed only if the caller asked for dates, the row has a nearest deadline and at
  // least one missing unit is justified.
  const prevista = incluirPrazos && prazoMaisProximo && justificados > 0
  return (
    naCorDoEstado(linha, faltaDaLinha(linha) ? 'em reposição' : 'completo') +
    letraMiuda(prevista && `reposição prevista para ${dataCurtaDaFalta(prazoMaisProximo, hoje)}`) +
    // Esta via não distingue por que um bem está fora de uso.
    letraMiuda(indisponivel > 0 && `${indisponivel} em manutenção`)
  )
}

function colunas({ versao, incluirPrazos, hojeISO }: EquipamentosDoPosto): ColunaDeRegistros<LinhaCruzada>[] {
  // Number columns differ only in heading, width and value. The satisfies check keeps 'centro' as
  // a literal and types the row parameter without widening the object.
  const numero = (cabecalho: string, largura: string, valor: (linha: LinhaCruzada) => string | number) =>
    ({
      cabecalho,
      largura,
      alinhamento: 'centro',
      celula: linha => `${valor(linha)}`,
    }) satisfies ColunaDeRegistros<LinhaCruzada>
  // Zero expected and zero missing print as a dash, because there is nothing to report. Zero at
  // the post stays "0", since there it is a real finding.
  return [
    { cabecalho: 'Equipamento', celula: ({ categoria }) => negrito(categoria) },
    numero('Previsto', '10%', ({ previsto }) => previsto || TRACO),
    numero('No posto', '10%', ({ real }) => real),
    numero('Falta', '9%', linha => faltaDaLinha(linha) || TRACO),
    versao === 'interna'
      ? {
          cabecalho: 'Situação e explicações',
          largura: '40%',
          celula: linha => situacaoInterna(linha, hojeISO),
        }
      : {
          cabecalho: 'Situação',
          largura: '40%',
          celula: linha => situacaoParaOCliente(linha, incluirPrazos, hojeISO),
        },
  ]
}

const COLUNAS_DO_CONSUMO: readonly ColunaDeRegistros<BemPrevisto>[] = [
  { cabecalho: 'Item', celula: ({ categoria }) => escaparHtml(categoria) },
  { cabecalho: 'Quantidade', largura: '20%', alinhamento: 'centro', celula: ({ quantidade }) => `${quantidade}` },
  {
    cabecalho: 'Período',
    largura: '20%',
    // Anything other than 'entrega' reads as monthly, including an item with no period at all.
    celula: ({ periodo }) => (periodo === 'entrega' ? 'por entrega' : 'por mês'),
  },
]

/**
 * An empty list gives an empty string, so the heading and note vanish along with the table.
 */
const secaoDoConsumo = (consumo: readonly BemPrevisto[]): string =>
  consumo.length
    ? secaoDoPapel(
        'Consumo previsto no contrato (informativo)',
        notaDoPapel(
          'Estes itens não têm número de patrimônio, então não entram no quadro acima. A lista é o que o contrato prevê.',
        ) + tabelaDeRegistros(COLUNAS_DO_CONSUMO, consumo, ''),
      )
    : ''

/**
 * Used by the customer version only. A null or empty name falls back to a generic party, which
 * also serves as the label of the empty signature space.
 */
function assinaturas({ responsavel, marca, clienteNome }: EquipamentosDoPosto): string {
  const daEmpresa = responsavel || 'Pela empresa'
  const doCliente = clienteNome || 'Pelo cliente'
  return assinaturasDoPapel([
    {
      nome: daEmpresa,
      rotuloVazio: daEmpresa,
      cargo: 'Responsável',
      dicaVazio: `Responsável — ${marca.empresa}`,
      detalhes: [marca.empresa],
      declaracao: 'Declaro que este quadro reflete o registro do sistema na data de emissão.',
    },
    {
      nome: doCliente,
      rotuloVazio: doCliente,
      cargo: 'Conferido',
      declaracao: 'Declaro que conferi os equipamentos listados no posto, nesta data.',
    },
  ])
}

export function papelDosEquipamentosDoPosto(dados: EquipamentosDoPosto): string {
  const { versao, incluirPrazos, linhas, consumo, posto, clienteNome, resumo, marca, agoraMs } = dados
  const interna = versao === 'interna'
  // Leaves out types neither expected nor usable at the post, such as an unexpected radio that is
  // only in repair. The expected total still runs over all rows, and agrees with the table because
  // a dropped row expects nothing.
  const doQuadro = linhas.filter(({ previsto, real }) => previsto > 0 || real > 0)
  // Shown under the missing count in the internal version only.
  const vencidos = somaDe(linhas, linha => linha.vencidos)
  const { reais, faltando, confianca, frase } = resumo
  // Sections that don't apply come out as false or empty and are filtered before the join; without
  // that filter the word "false" would be printed in the sheet. The density estimate counts the
  // rows of both tables, so a new table should be added to it as well.
  return montarPapel({
    relatorio: 'equipamentos-do-posto',
    marca,
    titulo: interna ? 'Equipamentos do posto — uso interno' : 'Equipamentos do posto',
    identificacao: posto.nome,
    selo: faltando > 0 ? { texto: `faltam ${faltando}`, cor: AMBAR } : { texto: 'completo', cor: VERDE },
    corpo: [
      destaquesDoPapel([
        { rotulo: 'Posto', valor: posto.nome || TRACO, apoio: clienteNome },
        { rotulo: 'Previsto', valor: `${somaDe(linhas, ({ previsto }) => previsto)}` },
        { rotulo: 'No posto', valor: `${reais}` },
        {
          rotulo: 'Faltando',
          valor: `${faltando}`,
          apoio: interna && vencidos > 0 ? `${vencidos} com prazo vencido` : null,
        },
      ]),
      interna &&
        notaDoPapel(
          '<b>Uso interno.</b> Esta via traz o motivo de cada falta e o nome de quem registrou. Para o contratante, imprima a versão do cliente.',
          'atencao',
        ),
      notaDoPapel(
        `<b>De onde vem este número:</b> ${escaparHtml(frase)}. A conferência é o registro de que alguém confirmou ter visto o equipamento no posto.`,
        confianca === 'conferido' ? 'neutro' : 'atencao',
      ),
      secaoDoPapel(
        'Equipamentos do contrato',
        tabelaDeRegistros(colunas(dados), doQuadro, 'Nenhum equipamento previsto nem encontrado neste posto.'),
      ),
      secaoDoConsumo(consumo),
      !interna && assinaturas(dados),
    ]
      .filter(Boolean)
      .join(''),
    densidade: densidadePelasLinhas(doQuadro.length + consumo.length + 8),
    rodape: `Emitido em ${dataHoraBr(agoraMs)}.${!interna && incluirPrazos ? ' As datas de reposição são a previsão registrada na data de emissão.' : ''}`,
    tituloJanela: `Equipamentos — ${posto.nome}`,
  })
}
