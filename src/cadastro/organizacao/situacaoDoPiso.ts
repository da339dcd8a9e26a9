/*
 * Compares a cargo's salary with the pisos found for it, and turns the result into the label, tone
 * and hint of the table and into the filters the cargo falls under. `situacaoDoPiso` comes first:
 * both `textoDoPiso` and `filtrosDoCargo` work from the case it picks. Amounts stay in centavos
 * until the text is built.
 */
import { diaBr, formatarData } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { PisoDoCargo } from '../cargos/salariosDosCargos'
import type { Cargo } from '../tipos'
import { codigoDaCbo } from './catalogoDeOcupacoes'

export type SituacaoDoPiso =
  | { tipo: 'nenhum' }
  | { tipo: 'varias'; pisos: readonly PisoDoCargo[] }
  | { tipo: PisoDoCargo['relacao']; piso: PisoDoCargo; diferencaCentavos: number }

/** O salário do cargo diante do piso. Com pisos diferentes e nenhum escolhido, o sistema não diz qual vale. */
export function situacaoDoPiso(cargo: Cargo, pisos: readonly PisoDoCargo[]): SituacaoDoPiso {
  // The first piso speaks for the whole list, so the order matters: a registered or equal one must
  // come first to be chosen over the others.
  const [piso] = pisos
  if (!piso) return { tipo: 'nenhum' }
  if (pisos.length > 1 && !piso.registrada && piso.relacao !== 'igual') return { tipo: 'varias', pisos }
  // The difference loses its sign and `tipo` keeps the direction: 100_000 against a piso of
  // 110_000 gives "abaixo" and 10_000. With no salary the difference is the whole piso.
  return {
    tipo: piso.relacao,
    piso,
    diferencaCentavos: Math.abs((cargo.salarioBaseCentavos ?? 0) - piso.centavos),
  }
}

export interface TextoDoPiso {
  texto: string
  dica: string
  tom: Tom
  /** O PDF da convenção. */
  arquivo?: string
}

/**
 * Being a Record over `relacao`, this stops compiling if a new relation has no text. "sem-salario"
 * shows the piso itself, since there is no salary to measure from.
 */
const TEXTOS: Record<PisoDoCargo['relacao'], { tom: Tom; texto: (diferenca: string, piso: string) => string }> = {
  igual: { tom: 'ok', texto: () => 'igual ao piso' },
  acima: { tom: 'ok', texto: diferenca => `+${diferenca}` },
  abaixo: { tom: 'grave', texto: diferenca => `−${diferenca} do piso` },
  'sem-salario': { tom: 'atencao', texto: (_, piso) => `piso ${piso}` },
}

export function textoDoPiso({ origem }: Cargo, situacao: SituacaoDoPiso): TextoDoPiso {
  if (situacao.tipo === 'nenhum')
    return {
      texto: 'sem convenção',
      tom: 'neutro',
      dica: origem
        ? `Puxado de ${origem.convencaoNome} em ${diaBr(origem.em)} — essa convenção não está mais cadastrada.`
        : 'Não aparece em nenhuma convenção cadastrada — salário definido pelo DP.',
    }
  if (situacao.tipo === 'varias') {
    const pisos = situacao.pisos.map(({ convencao, centavos }) => `${convencao.nome}: ${formatarCentavos(centavos)}`)
    return {
      texto: `${pisos.length} convenções`,
      tom: 'atencao',
      dica: `${pisos.join(' · ')}. Use "Puxar de uma convenção" para gravar de qual ele vem.`,
    }
  }
  const { convencao, centavos, complemento } = situacao.piso
  const desde = convencao.vigenteDe ? ` (vigência desde ${formatarData(convencao.vigenteDe)})` : ''
  const valor = [formatarCentavos(centavos), complemento].filter(Boolean).join(' ')
  const arquivo = convencao.arquivoUrl
  const { tom, texto } = TEXTOS[situacao.tipo]
  return {
    texto: texto(formatarCentavos(situacao.diferencaCentavos), formatarCentavos(centavos)),
    tom,
    dica: `Piso em ${convencao.nome}${desde}: ${valor}${arquivo ? ' — clique para ver o PDF' : ''}`,
    arquivo,
  }
}

export type FiltroDoCargo = 'todos' | 'semSalario' | 'abaixoDoPiso' | 'semCbo' | 'foraDaCota' | 'inativos'

/** Os filtros em que o cargo aparece. Um inativo não cobra salário, piso nem CBO de ninguém. */
export function filtrosDoCargo(cargo: Cargo, situacao: SituacaoDoPiso): FiltroDoCargo[] {
  if (cargo.ativo === false) return ['todos', 'inativos']
  const filtros: FiltroDoCargo[] = ['todos']
  // Written as "not above zero" so that an absent, zero or negative salary is caught alike.
  if (!((cargo.salarioBaseCentavos ?? 0) > 0)) filtros.push('semSalario')
  if (situacao.tipo === 'abaixo') filtros.push('abaixoDoPiso')
  // A code that is filled in but unreadable counts as missing too.
  if (!codigoDaCbo(cargo.cbo)) filtros.push('semCbo')
  if (cargo.contaNaCota === false) filtros.push('foraDaCota')
  return filtros
}

export type ContagemDosFiltros = Record<FiltroDoCargo | 'ativos', number>

export function contagemDosFiltros(filtrosDeCada: readonly (readonly FiltroDoCargo[])[]): ContagemDosFiltros {
  const contagem: ContagemDosFiltros = {
    todos: 0,
    semSalario: 0,
    abaixoDoPiso: 0,
    semCbo: 0,
    foraDaCota: 0,
    inativos: 0,
    ativos: 0,
  }
  for (const filtro of filtrosDeCada.flat()) contagem[filtro]++
  return { ...contagem, ativos: contagem.todos - contagem.inativos }
}
