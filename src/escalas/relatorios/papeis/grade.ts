/*
 * Draws the table with one row per person and one column per day, plus its legend and the notice
 * texts. gradeDoQuadro makes the header from dias and passes each LinhaDaGrade to linhaDaGrade, so
 * celulas must follow the same order and length as dias. Cells normally hold a letter, which
 * selects both the colour class and the printed sign; a row with its own classes bypasses that
 * translation. The same letter helpers feed legendaDoQuadro, which keeps legend and cells in
 * agreement.
 */
import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA_CURTOS } from '@/data/calendario/textos'
import { escaparHtml } from '@/data/papel/html'
import { FORA_DO_POSTO, type Letra } from '../quadroDoPosto'
import { legenda } from './folha'

export const ESTILO_DA_GRADE = `
.grade{width:100%;border-collapse:collapse;table-layout:fixed;font-size:7pt;font-variant-numeric:tabular-nums}
.grade tr{break-inside:avoid}
.grade th,.grade td{height:6mm;padding:.3mm 0;border:.2mm solid #cbd5e1;text-align:center;line-height:1.2}
.grade thead th{background:#f8fafc;font-size:6.5pt}
.grade thead .fim-de-semana{background:#e2e8f0}
.grade small{display:block;color:#64748b;font-size:5.5pt;font-weight:400}
.grade .pessoa{padding:.3mm 1.2mm;text-align:left;font-weight:600;overflow-wrap:anywhere}
.grade .horario{font-size:5.5pt}
.grade td[class^=l-]{font-weight:700}`

export interface LinhaDaGrade {
  nome: string
  apoio?: string
  horario: string
  celulas: readonly string[]
  /** Com elas, as células saem como estão escritas, e não pela tabela de letras. */
  classes?: readonly string[]
  /**
   * plantoes and horas fill the total columns only when totais is absent; a row that sets totais
   * must give one value per total heading, in the same order.
   */
  plantoes?: number
  horas?: string
  totais?: readonly (string | number)[]
}

interface OpcoesDaGrade {
  pessoa?: string
  totais?: readonly { titulo: string; largura: string; dica?: string }[]
}

const TOTAIS: Required<OpcoesDaGrade>['totais'] = [
  { titulo: 'Plantões', largura: '4.2%' },
  { titulo: 'Horas', largura: '4.2%' },
]

const LEGENDAS: Readonly<Record<Letra, string>> = {
  T: 'Trabalha',
  F: 'Folga',
  C: 'Cobertura',
  Fr: 'Férias',
  A: 'Ausência (atestado, falta, licença)',
  [FORA_DO_POSTO]: 'Não estava lotado neste posto',
}

/**
 * A day off prints as a faint dot so that worked days stand out; 'Fr' is a different letter and
 * prints unchanged.
 */
const impressa = (letra: string): string => (letra === 'F' ? '·' : letra)
/**
 * An empty cell gets no class at all. FORA_DO_POSTO maps to 'l-x' because its own sign is not used
 * in a class name, so 'T' gives 'l-T' and that sign gives 'l-x'.
 */
const classeDaLetra = (letra: string): string => letra && `l-${letra === FORA_DO_POSTO ? 'x' : letra}`

function cabecalhoDoDia(dia: Dia): string {
  const daSemana = diaDaSemana(dia)
  const classe = daSemana === 0 || daSemana === 6 ? ' class="fim-de-semana"' : ''
  return `<th${classe}><b>${dia.slice(8)}</b><small>${DIAS_DA_SEMANA_CURTOS[daSemana]}</small></th>`
}

function linhaDaGrade(linha: LinhaDaGrade, comTotais: boolean): string {
  const { nome, apoio, horario, celulas, classes, totais = [linha.plantoes, linha.horas] } = linha
  const dias = celulas.map((texto, i) => {
    // classes runs parallel to celulas. With it, a cell such as '19' prints as it stands and takes
    // classes[i] instead of becoming 'l-19'.
    const [classe, escrito] = classes ? [classes[i], texto] : [classeDaLetra(texto), impressa(texto)]
    // The bold rule in ESTILO_DA_GRADE matches a class attribute that starts with 'l-', so another
    // class placed before this one would switch it off.
    return `<td data-dia class="${escaparHtml(classe)}">${escaparHtml(escrito)}</td>`
  })
  const somas = comTotais ? totais.map(total => `<td>${escaparHtml(total)}</td>`) : []
  const pessoa = `${escaparHtml(nome)}${apoio ? `<small>${escaparHtml(apoio)}</small>` : ''}`
  return `<tr><th scope="row" class="pessoa">${pessoa}</th><td class="horario">${escaparHtml(horario)}</td>${dias.join('')}${somas.join('')}</tr>`
}

export function gradeDoQuadro(
  dias: readonly Dia[],
  linhas: readonly LinhaDaGrade[],
  comTotais: boolean,
  { pessoa = 'Colaborador', totais = TOTAIS }: OpcoesDaGrade = {},
): string {
  // Day columns have no width, so the fixed table layout shares what is left among them. With the
  // default totals that is 100 − 19 − 5 − 8.4 = 67.6%, about 2.2% per day in a 31-day month.
  const cabecalhos = [
    `<th class="pessoa" style="width:${comTotais ? 19 : 21}%">${escaparHtml(pessoa)}</th>`,
    '<th style="width:5%">Horário</th>',
    ...dias.map(cabecalhoDoDia),
    ...(comTotais ? totais : []).map(
      ({ titulo, largura, dica }) =>
        `<th style="width:${largura}"${dica ? ` title="${escaparHtml(dica)}"` : ''}>${escaparHtml(titulo)}</th>`,
    ),
  ]
  const corpo = linhas.map(linha => linhaDaGrade(linha, comTotais))
  return `<table class="grade"><thead><tr>${cabecalhos.join('')}</tr></thead><tbody>${corpo.join('')}</tbody></table>`
}

export function legendaDoQuadro(celulas: readonly string[]): string {
  // T and F are listed even when no cell has them; other letters appear only if present. The order
  // is that of LEGENDAS, whatever the order of the cells.
  const presentes = new Set(['T', 'F', ...celulas])
  return legenda(
    Object.entries(LEGENDAS)
      .filter(([letra]) => presentes.has(letra))
      .map(([letra, texto]) => ({ classe: classeDaLetra(letra), letra: impressa(letra), texto })),
  )
}

const AVISO =
  'Este quadro mostra a escala PREVISTA e o que foi registrado no sistema. Ele não substitui a conferência do jurídico: a convenção coletiva (CCT) prevalece sobre a regra geral em vários pontos e varia por base sindical. O sistema também não enxerga: trabalho feito além do horário escalado, acordos verbais não registrados, e alterações combinadas fora do sistema.'
const AVISO_DO_LIVRO =
  'O POSTO de cada dia vem do livro do posto, pelo dia em que cada entrada, saída ou transferência passou a valer; quem foi cadastrado ou importado no meio do mês aparece "—" nos dias anteriores ao cadastro.'

export const avisoDoQuadro = (comLivro: boolean): string => (comLivro ? `${AVISO} ${AVISO_DO_LIVRO}` : AVISO)
