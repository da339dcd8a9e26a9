import { procurarCargo } from '@/cadastro/cargos'
import { categoriaSindicalDoCargo } from '@/cadastro/cargos/categoriaDoCargo'
import type { Cargo, Empresa } from '@/cadastro/tipos'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { type Dia, ehMes } from '@/data/calendario/dias'
import { DIAS_DA_SEMANA } from '@/escalas/jornada/diasDaEscalaSemanal'
import { JORNADAS_LEGAIS } from '@/escalas/jornada/jornadaLegal'
import type { LinhaPrevista, Posto } from '@/escalas/tipos'
import { duracaoDoTurno, lerHora, MINUTOS_DO_DIA, minutosComoHora } from '../precos/horas'
import { ultimoMesDoPrazo } from '../precos/viradasDaJornada'

/** Quando o posto funciona, e as escalas que se oferecem para ele. */
export const FUNCIONAMENTOS = {
  sempre: {
    rotulo: 'Todos os dias',
    escalas: ['12x36', '6x1', '5x2', '4x2'],
    dias: DIAS_DA_SEMANA,
  },
  semana: {
    rotulo: 'De segunda a sexta',
    escalas: ['5x2', '6x1', '44h semanais'],
    dias: [1, 2, 3, 4, 5],
  },
} as const

export type Funcionamento = keyof typeof FUNCIONAMENTOS

const DE_SEMANA: readonly string[] = ['5x2', '44h semanais']

type LinhaDoPosto = Pick<LinhaPrevista, 'horaInicio' | 'horaFim'>

/** Do começo da primeira linha até o primeiro minuto que ninguém cobre. */
export function janelaDosPrevistos(linhas: readonly LinhaDoPosto[]): { horaInicio: string; horaFim: string } | null {
  const cobertos = new Set<number>()
  let primeiro: number | null = null
  for (const { horaInicio, horaFim } of linhas) {
    const duracao = duracaoDoTurno(horaInicio, horaFim)
    if (duracao === null) continue
    const inicio = lerHora(horaInicio)!
    primeiro ??= inicio
    for (let minuto = 0; minuto < duracao; minuto++) cobertos.add((inicio + minuto) % MINUTOS_DO_DIA)
  }
  if (primeiro === null) return null
  let fim = primeiro
  // Com o dia inteiro coberto, termina à hora em que começou.
  for (let andou = 0; andou < MINUTOS_DO_DIA && cobertos.has(fim); andou++) fim = (fim + 1) % MINUTOS_DO_DIA
  return { horaInicio: minutosComoHora(primeiro), horaFim: minutosComoHora(fim) }
}

/** A última mudança da jornada legal dentro do contrato; sem nenhuma, o primeiro dia dele. */
export function diaDaViradaNoPrazo(inicio: string, meses?: number): Dia | null {
  if (!ehMes(inicio)) return null
  const comeco = `${inicio}-01`
  const fim = `${ultimoMesDoPrazo(comeco, meses)}-28`
  return JORNADAS_LEGAIS.findLast(({ vigenteDe }) => vigenteDe > comeco && vigenteDe <= fim)?.vigenteDe ?? comeco
}

export interface CenarioDoPosto {
  funcao?: string
  horaInicio?: string
  horaFim?: string
  funciona: Funcionamento
  uf: string
  municipio: string
  trabalhaNoFeriado: boolean
  empresa: string
  convencao: string
  periculosidade?: boolean
  insalubridade?: string
}

interface Cadastros extends Partial<Parameters<typeof categoriaSindicalDoCargo>[1]> {
  cargos: readonly Cargo[]
  empresas: readonly Pick<Empresa, 'id'>[]
  convencoes: readonly Pick<ConvencaoDaBiblioteca, 'id' | 'categoria'>[]
}

/**
 * O que se sabe de um posto que já existe. O que ele não tem vem vazio: senão ficaria o do posto escolhido antes. Sem funções
 * previstas, nada se sabe dos adicionais, e valem os que estão à vista.
 */
export function cenarioDoPosto(
  { previstos = [], convencoes = {}, ...posto }: Posto,
  local: { uf: string; municipio: string },
  cadastros: Cadastros,
): CenarioDoPosto {
  const procurar = procurarCargo(cadastros.cargos)
  const cargo = previstos.map(linha => procurar(linha.funcao)).find(Boolean)
  // A linha guarda o nome que o cargo tinha.
  const vendidas = previstos.filter(linha => !cargo || procurar(linha.funcao) === cargo)
  const insalubridade = Math.max(0, ...vendidas.map(linha => linha.insalubridadePct ?? 0))
  const { categoria } = categoriaSindicalDoCargo(cargo?.nome, cadastros)
  // A de outra categoria iria à proposta, e o cliente leria nela o sindicato errado.
  const daFuncao = cadastros.convencoes.filter(da => !categoria || !da.categoria || da.categoria === categoria)
  const convencao = [convencoes[categoria ?? ''], ...Object.values(convencoes)].find(escolhida =>
    daFuncao.some(({ id }) => id === escolhida),
  )
  return {
    funciona:
      previstos.length > 0 && previstos.every(linha => !linha.todosOsDias && DE_SEMANA.includes(linha.escala))
        ? 'semana'
        : 'sempre',
    uf: local.uf,
    municipio: local.municipio,
    trabalhaNoFeriado: posto.fechaNoFeriado !== true,
    ...(cargo && { funcao: cargo.nome }),
    ...janelaDosPrevistos(vendidas),
    empresa: cadastros.empresas.find(({ id }) => id === posto.empresaId)?.id ?? '',
    convencao: convencao ?? '',
    ...(vendidas.length > 0 && {
      periculosidade: vendidas.some(linha => linha.periculosidade === true),
      insalubridade: insalubridade > 0 ? String(insalubridade) : '',
    }),
  }
}
