import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { faturaPrevista } from '@/data/empresa/faturas'
import { pluralizar } from '@/data/texto/basico'
import type { PedidoDeAprovacaoDoFaturamento } from '../aprovar/tipos'
import { competenciaDaFatura } from '../fatura/faturaNoTempo'
import type { Medicao } from '../medir/tipos'
import type { Fatura } from '../tipos'

export const MINIMO_JUSTIFICATIVA_DO_FECHAMENTO = 15
export const MINIMO_MOTIVO_DA_REABERTURA = 15
const MAXIMO_DE_EXEMPLOS = 3

export interface Impedimento {
  tipo: 'bloqueia' | 'justifica'
  titulo: string
  exemplos: string[]
}

interface MesAFechar {
  mes: Mes
  fechadoAte: Mes
  hoje: Dia
  faturas: readonly Fatura[]
  medicoes: readonly Medicao[]
  pedidos: readonly PedidoDeAprovacaoDoFaturamento[]
}

/** Fechar um mês tranca também os anteriores que estavam abertos: as pendências deles contam. */
export function impedimentosDoMes({ mes, fechadoAte, hoje, faturas, medicoes, pedidos }: MesAFechar): Impedimento[] {
  if (mes >= hoje.slice(0, 7)) return [{ tipo: 'bloqueia', titulo: `${mesBr(mes)} ainda não terminou`, exemplos: [] }]
  const tranca = (competencia?: Mes | null) => !!competencia && competencia > fechadoAte && competencia <= mes
  const pendencia = (nomes: string[], singular: string, plural: string): Impedimento[] =>
    nomes.length
      ? [
          {
            tipo: 'justifica',
            titulo: pluralizar(nomes.length, singular, plural),
            exemplos: nomes.slice(0, MAXIMO_DE_EXEMPLOS),
          },
        ]
      : []
  const previstas = faturas.filter(uma => faturaPrevista(uma) && tranca(competenciaDaFatura(uma)))
  const semFatura = medicoes.filter(uma => uma.status !== 'Faturada' && tranca(uma.competencia))
  const pendentes = pedidos.filter(um => um.status === 'pendente' && tranca(um.competencia))
  return [
    ...pendencia(
      previstas.map(uma => uma.descricao || uma.id),
      'fatura prevista sem emitir',
      'faturas previstas sem emitir',
    ),
    ...pendencia(
      semFatura.map(uma => uma.clienteNome || uma.id),
      'medição sem fatura',
      'medições sem fatura',
    ),
    ...pendencia(
      pendentes.map(um => um.descricao),
      'pedido aguardando aprovação',
      'pedidos aguardando aprovação',
    ),
  ]
}

export function podeFecharOMes(impedimentos: readonly Impedimento[], justificativa: string) {
  const bloqueios = impedimentos.filter(({ tipo }) => tipo === 'bloqueia').map(({ titulo }) => titulo)
  if (bloqueios.length)
    return { pode: false, precisaJustificar: false, motivo: `Ainda não dá: ${bloqueios.join('; ')}.` }
  const precisaJustificar = impedimentos.length > 0
  if (!precisaJustificar || justificativa.trim().length >= MINIMO_JUSTIFICATIVA_DO_FECHAMENTO)
    return { pode: true, precisaJustificar, motivo: null }
  return {
    pode: false,
    precisaJustificar,
    motivo: `Há ${pluralizar(impedimentos.length, 'pendência', 'pendências')} — para fechar assim, escreva por quê (pelo menos ${MINIMO_JUSTIFICATIVA_DO_FECHAMENTO} letras). Fica na trilha do mês.`,
  }
}

export function motivoParaReabrir(motivo: string, ehAdmin: boolean): string | null {
  if (!ehAdmin) return 'Só o Admin reabre um mês fechado do faturamento.'
  return motivo.trim().length < MINIMO_MOTIVO_DA_REABERTURA
    ? `Escreva o motivo da reabertura (pelo menos ${MINIMO_MOTIVO_DA_REABERTURA} letras) — fica na trilha do mês.`
    : null
}
