/*
 * Sorts items waiting to be invoiced into windows according to today, the planned date and the
 * client's deadline. janelaDoItem makes the choice for one item; janelasDoAFaturar counts and sums
 * by window and prazoDoCliente prepares the text for one item, so both agree. Items of origin
 * 'evento' are left out of both.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { naoSaiPorque } from '../emitir/conferirASaida'
import type { ItemAFaturar } from '../emitir/tipos'
import { paraCentavos } from '../fatura/leitura'

export const ROTULOS_DA_JANELA = {
  'faturar-hoje': 'Faturar hoje',
  'janela-fechando': 'Janela fechando',
  'perdeu-janela': 'Perdeu a janela',
  aguardando: 'Aguardando a data',
  bloqueado: 'Bloqueado',
} as const

export type JanelaDeEmissao = keyof typeof ROTULOS_DA_JANELA

const DIAS_DA_JANELA_FECHANDO = 3

/**
 * The order of the tests matters: a block outranks the dates, and a future dataPrevista outranks
 * the deadline.
 */
export function janelaDoItem(item: ItemAFaturar, hoje: Dia): { janela: JanelaDeEmissao; texto: string } {
  if (item.situacao === 'bloqueado') return { janela: 'bloqueado', texto: naoSaiPorque(item.motivos) }
  if (item.dataPrevista > hoje)
    return { janela: 'aguardando', texto: `Pode ser faturada a partir de ${diaBr(item.dataPrevista)}.` }
  const limite = item.limiteDoCliente || item.envioAte
  // With today 2026-04-20, a limit on the 23rd leaves 3 days and is closing, the 24th leaves 4 and
  // is not, and the 19th gives -1, already lost. Without a limit the result is null.
  const faltam = diasEntre(hoje, limite)
  if (faltam === null) return { janela: 'faturar-hoje', texto: 'Pode sair hoje; o cliente não combinou prazo.' }
  if (faltam < 0)
    return {
      janela: 'perdeu-janela',
      texto: `O prazo do cliente era ${diaBr(limite)}: combine com ele antes de emitir.`,
    }
  return {
    janela: faltam <= DIAS_DA_JANELA_FECHANDO ? 'janela-fechando' : 'faturar-hoje',
    texto: `O cliente recebe até ${diaBr(limite)}.`,
  }
}

export function janelasDoAFaturar(itens: readonly ItemAFaturar[], hoje: Dia) {
  // Every window starts at zero, so the loop can add without checking and empty windows still
  // appear in the result.
  const janelas = Object.fromEntries(
    Object.keys(ROTULOS_DA_JANELA).map(janela => [janela, { quantidade: 0, centavos: 0, chaves: [] as string[] }]),
  ) as Record<JanelaDeEmissao, { quantidade: number; centavos: number; chaves: string[] }>
  for (const item of itens) {
    if (item.origem === 'evento') continue
    const janela = janelas[janelaDoItem(item, hoje).janela]
    janela.quantidade++
    janela.centavos += paraCentavos(item.brutoCentavos)
    janela.chaves.push(item.chave)
  }
  return janelas
}

export const TOM_DA_JANELA = {
  'faturar-hoje': 'neutro',
  'janela-fechando': 'atencao',
  'perdeu-janela': 'grave',
  aguardando: 'neutro',
  bloqueado: 'neutro',
} as const

export function prazoDoCliente(item: ItemAFaturar, hoje: Dia) {
  if (item.origem === 'evento') return null
  const { janela, texto: explica } = janelaDoItem(item, hoje)
  const prazo = item.limiteDoCliente
    ? `nota até ${diaBr(item.limiteDoCliente)}`
    : item.envioAte && `enviar até ${diaBr(item.envioAte)}`
  return {
    texto: prazo || 'sem prazo do cliente',
    janela: janela === 'faturar-hoje' || janela === 'bloqueado' ? '' : ROTULOS_DA_JANELA[janela],
    temPrazo: !!prazo,
    tom: TOM_DA_JANELA[janela],
    explica,
  }
}
