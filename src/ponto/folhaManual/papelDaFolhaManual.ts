/*
 * Turns each assembled sheet into a printable HTML page with identification, the day table, a
 * count of days, a notes box and signatures. papelDaFolhaManual first gathers the header texts,
 * because their length decides both the smaller fonts and how much height is left for the rows;
 * the resulting row height goes into the page as a CSS variable. papeisDaFolhaManual does this for
 * a list and stitches the pages into one document.
 */
import { assinaturasDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { costurarPapeis, montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, textoEmHtml } from '@/data/papel/html'
import { layoutDoPapel } from '@/data/papel/layouts'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { pluralizar } from '@/data/texto/basico'
import { formatarCnpj, formatarCpf } from '@/data/texto/documento'
import type { DiaDaFolhaManual, SituacaoNaFolha } from './grade'
import { alturaDaLinhaDaFolha, alturaExtraDoCabecalho, type TextosDoCabecalho, textosLongos } from './medidasDaFolha'
import type { FolhaManual } from './montarFolhas'
import { textoDoPeriodo } from './periodo'
import { textoDaEscala, textoDoHorario, textoDoIntervalo } from './textos'

const TIPO = 'folha-ponto-manual'
const texto = (chave: string) => textoDoPapel(TIPO, chave)

/**
 * Record demands an entry for each situation, so a new SituacaoNaFolha does not compile until it
 * has both forms here.
 */
const NOMES_DA_CONTAGEM: Record<SituacaoNaFolha, [um: string, varios: string]> = {
  trabalho: ['dia de trabalho', 'dias de trabalho'],
  folga: ['folga', 'folgas'],
  feriado: ['feriado', 'feriados'],
  ferias: ['dia de férias', 'dias de férias'],
  ausencia: ['ausência lançada', 'ausências lançadas'],
  'fora-do-contrato': ['dia fora do contrato', 'dias fora do contrato'],
}

/**
 * Drives both the header columns and the number of empty cells in a work day, so a name added here
 * keeps the two in step, but the widths below then need another look.
 */
const A_PREENCHER = ['Entrada', 'Saída p/ intervalo', 'Volta do intervalo', 'Saída', 'Rubrica']
/**
 * The widths given add up to 9% + 5 × 11% = 64%; Observação has none and takes the remaining 36%
 * of the fixed-layout table.
 */
const COLUNAS = [
  { cabecalho: 'Dia', largura: '9%' },
  ...A_PREENCHER.map(cabecalho => ({ cabecalho, largura: '11%', alinhamento: 'centro' as const })),
  { cabecalho: 'Observação' },
]

// Costuradas, as folhas dividem o estilo da primeira: o que muda de uma para outra vai no corpo de cada uma.
const ESTILO = `
.quem{display:grid;grid-template-columns:repeat(6,1fr);gap:1.6mm 4mm;margin-bottom:3mm;font-size:8.5pt;line-height:1.2;overflow-wrap:anywhere}
.quem.longo{font-size:7.5pt}
.quem span{display:block;color:#64748b;font-size:6.5pt}
.quem b{font-weight:600}
.dias .dados{border-collapse:collapse;table-layout:fixed}
.dias .dados th{border:.2mm solid #94a3b8;line-height:1.15}
.dias .dados td{height:var(--linha);padding:0 1.4mm;border:.2mm solid #94a3b8;vertical-align:middle;font-size:7.5pt;line-height:1}
.dias .dados .dia{white-space:nowrap}
.dias .dados .obs{font-size:6pt}
.dias .dados .sem-trabalho td{background:#e8edf3;color:#334155}
.fim-de-semana .dia{font-weight:700}
.orientacao,.resumo{margin:0 0 2mm;color:#334155;font-size:7.5pt}
.resumo{margin:2mm 0 0}
.anotacoes{height:22mm;margin-top:3mm;padding:1mm 1.4mm;border:.2mm solid #94a3b8;color:#64748b;font-size:6.5pt}
.folha:has(.razao-longa) .nome{font-size:9pt}
.folha:has(.endereco-longo) .sub{font-size:6.5pt}
.num{font-size:11pt;white-space:nowrap}`

function linhaDoDia({ diaMes, semana, fimDeSemana, situacao, rotulo, nota }: DiaDaFolhaManual): string {
  const classes = [fimDeSemana && 'fim-de-semana', situacao !== 'trabalho' && 'sem-trabalho'].filter(Boolean)
  // A work day gets 5 empty cells plus the note; any other day gets a single cell spanning 7 − 1 =
  // 6. Both make 7 columns with the day cell, and a day without work leaves no boxes for times.
  const celulas =
    situacao === 'trabalho'
      ? `${'<td></td>'.repeat(A_PREENCHER.length)}<td class="obs">${escaparHtml(nota)}</td>`
      : `<td class="cen" colspan="${COLUNAS.length - 1}">${situacao === 'feriado' ? 'Feriado · ' : ''}${escaparHtml(rotulo)}</td>`
  return `<tr class="${classes.join(' ')}"><td class="dia">${diaMes} ${semana}</td>${celulas}</tr>`
}

function identificacao({ pessoa, escala }: FolhaManual, cabecalho: TextosDoCabecalho): string {
  const campo = (rotulo: string, valor: string | undefined, colunas = 1) =>
    `<div style="grid-column:span ${colunas}"><span>${rotulo}</span><b>${escaparHtml(valor || '—')}</b></div>`
  // Each row fills the six columns of the grid: 3+1+1+1, then 3+3, then 3+1+2. Changing one span
  // pushes the fields after it out of line.
  const campos = [
    campo('Nome', pessoa.nome, 3),
    campo('Matrícula', pessoa.matricula),
    campo('CPF', formatarCpf(pessoa.cpf)),
    campo('PIS', pessoa.pis),
    campo('Posto', cabecalho.posto, 3),
    campo('Função', pessoa.cargo, 3),
    campo('Escala', textoDaEscala(escala), 3),
    campo('Horário', textoDoHorario(escala)),
    campo('Intervalo', textoDoIntervalo(escala), 2),
  ]
  // Two of these classes sit on this block although they style the company's name and address: the
  // :has() rules in ESTILO look for them inside the page, so each stitched sheet can shrink its
  // own header.
  const longo = textosLongos(cabecalho)
  const classes = [longo.identificacao && 'longo', longo.razao && 'razao-longa', longo.endereco && 'endereco-longo']
  return `<div class="${['quem', ...classes].filter(Boolean).join(' ')}">${campos.join('')}</div>`
}

/**
 * Situations with zero days are left out; the others follow the key order of grade.contagem.
 */
const resumoDosDias = ({ grade }: FolhaManual): string =>
  Object.entries(grade.contagem)
    .filter(([, quantos]) => quantos)
    .map(([situacao, quantos]) => pluralizar(quantos, ...NOMES_DA_CONTAGEM[situacao as SituacaoNaFolha]))
    .join(' · ')

export function papelDaFolhaManual(folha: FolhaManual): string {
  const { pessoa, lotacao, grade, periodo, empresa, emitidoEm } = folha
  const layout = layoutDoPapel(TIPO)
  // The measuring functions read length and call trim on these texts, so a missing value has to
  // become a string first.
  const cabecalho: TextosDoCabecalho = {
    comLayout: !!layout,
    razao: empresa?.razaoSocial ?? '',
    endereco: empresa?.endereco ?? '',
    temCnpj: !!empresa?.cnpj,
    nome: pessoa.nome ?? '',
    posto: [lotacao.postoNome, lotacao.clienteNome].filter(Boolean).join(' · '),
    funcao: pessoa.cargo ?? '',
  }
  // Layout heights are divided by 10 to get millimetres, so 300 becomes 30. Without a layout,
  // alturaDaLinhaDaFolha falls back to its common top and no footer.
  const faixas = layout && { topoMm: layout.topo.altura / 10, rodapeMm: (layout.rodape?.altura ?? 0) / 10 }
  // More days or a taller header give lower rows. With 31 days, a 30 mm top, a 10 mm footer and no
  // extra header height, the days have 140 − 4 − 10 = 126 mm, so each row gets 4.06 mm.
  const linhaMm = alturaDaLinhaDaFolha(grade.dias.length, faixas, alturaExtraDoCabecalho(cabecalho))
  return montarPapel({
    relatorio: TIPO,
    marca: {
      empresa: cabecalho.razao,
      logoDataUrl: empresa?.logoDataUrl,
      sublinha: [empresa?.cnpj && `CNPJ ${formatarCnpj(empresa.cnpj)}`, cabecalho.endereco].filter(Boolean).join('\n'),
    },
    titulo: texto('titulo'),
    identificacao: textoDoPeriodo(periodo.de, periodo.ate),
    corpo: [
      identificacao(folha, cabecalho),
      `<p class="orientacao">${textoEmHtml(texto('orientacao'))}</p>`,
      `<div class="dias" style="--linha:${linhaMm}mm">${tabelaDoPapel(COLUNAS, grade.dias.map(linhaDoDia))}</div>`,
      `<p class="resumo">${resumoDosDias(folha)}</p>`,
      '<div class="anotacoes">Anotações</div>',
      assinaturasDoPapel([
        { nome: pessoa.nome, declaracao: texto('declaracao'), dicaVazio: 'assinatura e data' },
        { rotuloVazio: 'Pela empresa' },
      ]),
    ].join(''),
    rodape: escaparHtml(texto('rodape')),
    densidade: 'compacta',
    estiloExtra: ESTILO,
    emitidoEm,
  })
}

export const papeisDaFolhaManual = (folhas: readonly FolhaManual[]): string =>
  costurarPapeis(folhas.map(papelDaFolhaManual))
