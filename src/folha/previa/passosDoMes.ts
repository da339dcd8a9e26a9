/*
 * Decides where a payroll month stands on the way from checkup to accounts payable. `loteDoMes`
 * reduces the lotes and accounts of several companies to one state, `passosDoMes` turns the
 * month's situation into a list of steps, and `fraseDoPasso` sums that list up in one sentence.
 * Everything here is pure: callers do the reading and pass the results in.
 */
import type { Despesa } from '@/data/lancamentos/despesa'
import { emLista, pluralizar } from '@/data/texto/basico'
import { contasDaFolha } from '../contas/folhaNosLivros'
import { mudouDepoisDeLancada, type PedidoDaFolha } from '../contas/pedidoDaFolha'
import type { CabecalhoDaFolha } from '../folhaFechada'

export interface PassoDoMes {
  chave: string
  titulo: string
  detalhe?: string
  estado: 'feito' | 'agora' | 'bloqueado' | 'recomendado' | 'dispensado'
  dono?: 'financeiro'
  /** Não impede fechar. */
  opcional?: boolean
  /** O que um passo bloqueado espera. */
  porque?: string
  /** A outra tela em que acaba a frase do detalhe. */
  onde?: { para: string; nome: string }
}

export const SEM_ESTE_RELOGIO = {
  frase: 'Ninguém bateu o ponto neste mês. Se a empresa não usa este relógio, dê os dias em',
  onde: { para: '/app/presenca-em-lote', nome: 'Presença em lote' },
}

export interface AndamentoDoMes {
  passos: PassoDoMes[]
  concluido: boolean
  agora: PassoDoMes | null
}

export interface SituacaoDoMes {
  pessoas: number
  /** As que saem no mês. */
  saidas: number
  /** Vazio quando o checkup deixa fechar. */
  impedimento: string
  faltasEmAberto: number
  ninguemBateuOPonto: boolean
  /**
   * Text, not a count: empty means nothing to check, anything else becomes the step's detail.
   */
  postosPorConferir: string
  periodoEncerrado: boolean
  fechada: boolean
  lote: 'nenhum' | 'preparado' | 'lancado'
}

type LoteGuardado = Pick<PedidoDaFolha, 'estado' | 'lancadoEm'> & { id: string }

/** O que está menos adiantado, se são várias folhas. Lança-se também sem lote: só quem lê as contas sabe então que já lá está. */
export function loteDoMes(
  fechamentos: readonly (CabecalhoDaFolha | null)[],
  lotes: readonly LoteGuardado[],
  contas: readonly Despesa[],
): SituacaoDoMes['lote'] {
  const estados = fechamentos.map((folha): SituacaoDoMes['lote'] => {
    const lote = lotes.find(({ id }) => id === folha?.id)
    // Comes before the lote's own state is looked at: if the payroll changed after it was posted,
    // even a lote marked as `lancado` counts as none and has to be prepared again.
    if (!folha || mudouDepoisDeLancada(lote, folha)) return 'nenhum'
    // A cancelled lote is treated like a missing one, and the accounts then decide.
    if (lote && lote.estado !== 'cancelado') return lote.estado
    return contasDaFolha(folha, contas).length ? 'lancado' : 'nenhum'
  })
  // Searches from least to most advanced, so `lancado` and `preparado` together give `preparado`.
  // An empty list gives `lancado`, which is harmless because the steps read the lote only when the
  // month is closed.
  return (['nenhum', 'preparado'] as const).find(estado => estados.includes(estado)) ?? 'lancado'
}

function listaDosPassos(mes: SituacaoDoMes): PassoDoMes[] {
  const { fechada, impedimento, lote } = mes
  // Steps that never block. An empty `pendencia` means done; otherwise the step is recommended, or
  // waived once the month is closed.
  const opcional = (chave: string, titulo: string, pendencia: string): PassoDoMes => ({
    chave,
    titulo,
    opcional: true,
    ...(pendencia ? { estado: fechada ? 'dispensado' : 'recomendado', detalhe: pendencia } : { estado: 'feito' }),
  })
  // Being done wins over any reason to wait; an empty `porque` means nothing holds the step back,
  // so it is the current one.
  const emOrdem = (feito: boolean, porque: string): Pick<PassoDoMes, 'estado' | 'porque'> => {
    if (feito) return { estado: 'feito' }
    return porque ? { estado: 'bloqueado', porque } : { estado: 'agora' }
  }
  // The checkup comes first: with both obstacles present, only the impediment is named. An empty
  // string means the month can be closed.
  const paraFechar = impedimento
    ? 'o checkup sem impedimentos'
    : mes.periodoEncerrado
      ? ''
      : 'o fim do período de apuração'
  const preparado = fechada && lote !== 'nenhum'
  const semJustificativa = mes.faltasEmAberto ? `${mes.faltasEmAberto} sem justificativa` : ''
  // The hint about the clock makes sense only with absences still open and a month that can still
  // be changed.
  const semRelogio = !!semJustificativa && mes.ninguemBateuOPonto && !fechada
  // At most one step comes out as `agora`, because each ordered step is blocked until the one
  // before it is done. Closed with no lote: preparing is current and posting is blocked. No
  // impediment but the period still running: closing is blocked and no step is current.
  return [
    {
      chave: 'checkup',
      titulo: 'Resolver o que impede fechar',
      detalhe: fechada ? '' : impedimento,
      ...emOrdem(fechada || !impedimento, ''),
    },
    {
      ...opcional(
        'faltas',
        'Justificar as faltas',
        semJustificativa && (semRelogio ? `${semJustificativa}. ${SEM_ESTE_RELOGIO.frase}` : semJustificativa),
      ),
      ...(semRelogio && { onde: SEM_ESTE_RELOGIO.onde }),
    },
    opcional('postos', 'Conferir os postos', mes.postosPorConferir),
    { chave: 'fechar', titulo: 'Fechar a competência', ...emOrdem(fechada, paraFechar) },
    { chave: 'lote', titulo: 'Preparar o lote', ...emOrdem(preparado, fechada ? '' : 'o fechamento') },
    {
      chave: 'lancar',
      titulo: 'Lançar no Contas a Pagar',
      dono: 'financeiro',
      ...emOrdem(fechada && lote === 'lancado', preparado ? '' : 'o lote preparado'),
    },
  ]
}

export const recebemPeloTermo = (saidas: number): string =>
  pluralizar(saidas, 'pessoa recebe pelo termo de rescisão', 'pessoas recebem pelo termo de rescisão')

/** Uma folha sem ninguém é muitas vezes a da empresa que dispensou todos: não lhe falta ninguém. */
export const folhaSemNinguem = (frase: string, saidas: number): string =>
  saidas ? `${frase}: ${recebemPeloTermo(saidas)}` : frase

export function passosDoMes(mes: SituacaoDoMes): AndamentoDoMes {
  if (!mes.pessoas)
    return {
      passos: [
        {
          chave: 'vazia',
          titulo: folhaSemNinguem('Não há ninguém na folha deste mês', mes.saidas),
          estado: 'dispensado',
        },
      ],
      concluido: false,
      agora: null,
    }
  const passos = listaDosPassos(mes)
  // `concluido` reads the last element, so posting must remain the final step of the list.
  return {
    passos,
    concluido: passos.at(-1)?.estado === 'feito',
    agora: passos.find(({ estado }) => estado === 'agora') ?? null,
  }
}

export function fraseDoPasso({ passos, concluido, agora }: AndamentoDoMes): string {
  // The empty payroll must be recognised first: its only step is waived, so it would otherwise
  // fall through to the sentence saying nothing is pending.
  if (passos.length === 1 && passos[0]?.chave === 'vazia') return `${passos[0].titulo}.`
  if (concluido) return 'Mês fechado e lançado no financeiro.'
  // Used only when no step is current; otherwise the recommended ones are left out of the
  // sentence.
  const porConferir = passos.filter(({ estado }) => estado === 'recomendado').map(({ titulo }) => titulo.toLowerCase())
  if (!agora)
    return porConferir.length ? `Por conferir: ${emLista(porConferir)}.` : 'Sem nada pendente nesta competência.'
  return `Agora: ${agora.titulo.toLowerCase()} — com o ${agora.dono === 'financeiro' ? 'Financeiro' : 'DP'}.`
}
