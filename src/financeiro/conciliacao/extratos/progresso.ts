/**
 * Turns the counts of a statement's lines into figures and ready-made phrases for display.
 * progressoDaConciliacao answers with a fixed object when the counts are missing or zero.
 * Otherwise it derives the figures from the total and the pending count, so that reconciled plus
 * ignored gives resolved, and resolved plus pending gives the total.
 */
const SITUACOES = {
  neutro: 'Sem lançamentos',
  inicio: 'No começo',
  andamento: 'Em andamento',
  quase: 'Quase lá',
  concluido: 'Concluída',
} as const

export interface ProgressoDaConciliacao {
  conhecido: boolean
  total: number
  conciliados: number
  ignorados: number
  pendentes: number
  resolvidos: number
  porcentagem: number
  concluido: boolean
  cor: keyof typeof SITUACOES
  situacao: string
  texto: string
  textoIgnorados: string
  textoPendentes: string
}

export interface ContagemDoProgresso {
  total?: number
  pendentes?: number
  ignoradas?: number
}

const SEM_LINHAS: ProgressoDaConciliacao = {
  conhecido: true,
  total: 0,
  conciliados: 0,
  ignorados: 0,
  pendentes: 0,
  resolvidos: 0,
  porcentagem: 0,
  concluido: true,
  cor: 'neutro',
  situacao: SITUACOES.neutro,
  texto: 'Nenhum lançamento a conciliar',
  textoIgnorados: '',
  textoPendentes: 'nada pendente',
}

/**
 * Differs from an empty statement in conhecido and concluido, both false here, so a missing count
 * does not pass for finished work.
 */
const DESCONHECIDO: ProgressoDaConciliacao = {
  ...SEM_LINHAS,
  conhecido: false,
  concluido: false,
  situacao: 'Sem contagem',
  texto: '',
  textoPendentes: '',
}

function corDoProgresso(porcentagem: number): ProgressoDaConciliacao['cor'] {
  if (porcentagem === 100) return 'concluido'
  if (porcentagem >= 80) return 'quase'
  return porcentagem >= 30 ? 'andamento' : 'inicio'
}

const plural = (n: number) => (n === 1 ? '' : 's')

export function progressoDaConciliacao(contagem?: ContagemDoProgresso | null): ProgressoDaConciliacao {
  if (contagem?.total == null || contagem.pendentes == null) return DESCONHECIDO
  const { pendentes } = contagem
  // A total below the pending count is raised to it: total 2 with 5 pending becomes 5, and
  // resolvidos is 0 instead of -3.
  const total = Math.max(contagem.total, pendentes)
  if (total === 0) return SEM_LINHAS
  const resolvidos = total - pendentes
  // Ignored lines are part of the resolved ones, so 9 ignored with 3 resolved is cut to 3 and
  // conciliados stays at 0, not -6.
  const ignorados = Math.min(contagem.ignoradas ?? 0, resolvidos)
  const conciliados = resolvidos - ignorados
  // Multiplying first keeps exact percentages exact: 29 of 100 gives 29, while 0.29 * 100 would
  // floor to 28. Rounding down keeps 100 for when nothing is pending.
  const porcentagem = Math.floor((resolvidos * 100) / total)
  const cor = corDoProgresso(porcentagem)
  return {
    conhecido: true,
    total,
    conciliados,
    ignorados,
    pendentes,
    resolvidos,
    porcentagem,
    concluido: pendentes === 0,
    cor,
    situacao: SITUACOES[cor],
    texto: `${conciliados} de ${total} conciliado${plural(total)}`,
    textoIgnorados: ignorados ? `Ignorados: ${ignorados}` : '',
    textoPendentes: pendentes ? `${pendentes} pendente${plural(pendentes)}` : 'nada pendente',
  }
}
