/*
 * Prints the average terms report from a RelatorioDePrazos that is already calculated. It shows
 * two readings side by side: the balance one, month by month, and the realised one, from the
 * payments that happened in the period. papelDosPrazosMedios gathers the sections in order, drops
 * the empty ones and delivers the body to relatorioDeLista together with the highlights. Missing
 * measures reach the paper as a dash, through emDias.
 */
import { mesBr } from '@/data/calendario/textos'
import { type DestaqueDoPapel, dinheiroDoPapel, notaDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import { aDireita } from '@/data/papel/celulas'
import { escaparHtml } from '@/data/papel/html'
import { notaDosAvisos } from '@/data/papel/papelFinanceiro'
import { type RecorteDoRelatorio, relatorioDeLista } from '@/data/papel/relatorioDeLista'
import { type ColunaDeRegistros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import type { PrazoRealizado } from './prazoRealizado'
import { emDias, fraseDoCiclo, type PrazoDaCompetencia, type RelatorioDePrazos } from './prazosMedios'

/**
 * Limit of rows in each of the two group tables. With 55 clients, the first 40 in the order
 * received are printed, which are the slowest ones because the report sorts them that way.
 */
const GRUPOS_NO_PAPEL = 40

type ComNome = PrazoRealizado & { nome: string }

/**
 * The highlights describe atual, the last month of the period. When the period has no month atual
 * is null, and the label and the three values all turn into dashes instead of failing.
 */
export function destaquesDosPrazos({ atual }: RelatorioDePrazos): DestaqueDoPapel[] {
  const mes = mesBr(atual?.competencia) || '—'
  return [
    { rotulo: `PMR (${mes})`, valor: emDias(atual?.pmr.dias), apoio: 'Prazo médio de recebimento' },
    { rotulo: `PMP (${mes})`, valor: emDias(atual?.pmp.dias), apoio: 'Prazo médio de pagamento' },
    { rotulo: 'Ciclo financeiro', valor: emDias(atual?.cicloDias), apoio: 'PMR − PMP (serviço, sem estoque)' },
  ]
}

/**
 * Each row shows the open balance next to the term it produced, receivable first, so the cycle at
 * the end can be checked as PMR minus PMP on the same row.
 */
const COLUNAS_DOS_MESES: ColunaDeRegistros<PrazoDaCompetencia>[] = [
  { cabecalho: 'Competência', celula: ({ competencia }) => mesBr(competencia) },
  aDireita('A receber no fim', '20%', ({ pmr }) => dinheiroDoPapel(pmr.abertoCentavos)),
  aDireita('PMR', '13%', ({ pmr }) => emDias(pmr.dias)),
  aDireita('A pagar no fim', '20%', ({ pmp }) => dinheiroDoPapel(pmp.abertoCentavos)),
  aDireita('PMP', '13%', ({ pmp }) => emDias(pmp.dias)),
  aDireita('Ciclo', '13%', ({ cicloDias }) => emDias(cicloDias)),
]

/**
 * The same columns serve the summary of the two sides and the group tables; the headings are
 * parameters because the first table spells out from when each term is counted.
 */
const colunasDoRealizado = (primeira: string, prazo: string, atraso: string): ColunaDeRegistros<ComNome>[] => [
  { cabecalho: primeira, celula: ({ nome }) => escaparHtml(nome) },
  aDireita('Principal', '16%', ({ principalCentavos }) => dinheiroDoPapel(principalCentavos)),
  aDireita('Lançamentos', '13%', ({ lancamentos }) => String(lancamentos)),
  aDireita(prazo, '13%', ({ prazoMedioDias }) => emDias(prazoMedioDias)),
  aDireita(atraso, '13%', ({ atrasoMedioDias }) => emDias(atrasoMedioDias)),
]

/**
 * An empty group list returns an empty string, leaving out the title along with the table.
 */
function secaoDosGrupos(titulo: string, lado: string, grupos: readonly ComNome[]): string {
  const colunas = [
    ...colunasDoRealizado(lado, 'Prazo médio', 'Atraso médio'),
    aDireita<ComNome>('Pago com atraso', '16%', ({ emAtrasoCentavos }) => dinheiroDoPapel(emAtrasoCentavos)),
  ]
  return grupos.length ? secaoDoPapel(titulo, tabelaDeRegistros(colunas, grupos.slice(0, GRUPOS_NO_PAPEL), '')) : ''
}

export function papelDosPrazosMedios({ r, ...recorte }: RecorteDoRelatorio & { r: RelatorioDePrazos }): string {
  const { atual } = r
  // An unknown cycle stays null so that fraseDoCiclo can tell it from zero. Both give the neutral
  // tone; a positive cycle, where the company pays before it receives, gets the attention one.
  const ciclo = atual?.cicloDias ?? null
  // Each side gains a name to fit ComNome, and so the totals go through the same columns as the
  // groups.
  const lados = [
    { nome: 'Recebido dos clientes', ...r.recebimento },
    { nome: 'Pago aos fornecedores', ...r.pagamento },
  ]
  // Absent blocks are null or empty strings, removed by the filter before joining; otherwise a
  // null atual would leave its note out of place. The monthly table, unlike the group ones, keeps
  // its section when empty and shows a message.
  const blocos = [
    notaDoPapel(fraseDoCiclo(ciclo), (ciclo ?? 0) > 0 ? 'atencao' : 'neutro'),
    secaoDoPapel(
      'Evolução mês a mês (leitura de balanço)',
      tabelaDeRegistros(COLUNAS_DOS_MESES, r.meses, 'Nenhum mês neste período.'),
    ),
    atual && notaDoPapel(`<b>Como se mede:</b> ${atual.pmr.formula}.<br>${atual.pmp.formula}.`),
    secaoDoPapel(
      'No período, como o dinheiro andou de fato (leitura realizada)',
      tabelaDeRegistros(colunasDoRealizado('', 'Desde a emissão', 'Depois do vencimento'), lados, ''),
    ),
    secaoDosGrupos('Clientes — do que mais demora ao que menos', 'Cliente', r.porCliente),
    secaoDosGrupos('Fornecedores — pagamento', 'Fornecedor', r.porFornecedor),
    notaDosAvisos(r.avisos),
  ]
  return relatorioDeLista(recorte, {
    relatorio: 'relatorio-prazos-medios',
    titulo: 'Relatório · Prazos médios (PMR e PMP)',
    tituloJanela: 'Prazos médios — PMR e PMP',
    destaques: destaquesDosPrazos(r),
    corpo: blocos.filter(Boolean).join(''),
    linhas: r.meses.length + r.porCliente.length + r.porFornecedor.length,
  })
}
