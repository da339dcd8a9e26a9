/*
 * Gathers, by file, the diárias that had gone in a remittance later cancelled, and words them
 * either as a refusal or as a question to confirm. Both texts take the list made by
 * arquivosCancelados, so they name the same files and people.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { nomesAVista } from './nomesAVista'

/** Os arquivos cancelados de onde estas diárias saíram, cada um com quem ia receber por ele. */
export function arquivosCancelados(presencas: readonly PresencaDeEvento[]) {
  // A diária already paid is left out even if it still carries its cancelled file: there is no
  // second payment to prevent.
  const delas = presencas.flatMap(({ arquivoCancelado, pagamento, prestadorNome }) =>
    arquivoCancelado && pagamento !== 'pago' ? [{ ...arquivoCancelado, prestadorNome }] : [],
  )
  // Two diárias of the same remittance make one line with both names. A group has at least one
  // member, so its first can supply the NSA.
  return [...agruparPor(delas, ({ remessaId }) => remessaId)].map(([remessaId, juntas]) => ({
    remessaId,
    texto: `Remessa NSA ${juntas[0]!.nsa}: ${nomesAVista(juntas.map(({ prestadorNome }) => prestadorNome))}`,
  }))
}

type Arquivo = ReturnType<typeof arquivosCancelados>[number]

/**
 * Null when there is no file, so nothing is refused.
 */
export const recusaDosCancelados = (arquivos: readonly Arquivo[]): string | null =>
  arquivos.length
    ? `Estas diárias já foram num arquivo que se cancelou aqui (${arquivos.map(({ texto }) => texto).join('; ')}). Confira que o banco não o pagou, ou a pessoa recebe duas vezes.`
    : null

export const perguntaDosCancelados = (arquivos: readonly Arquivo[]): PedidoDeConfirmacao => ({
  titulo: arquivos.length === 1 ? 'O banco não pagou este arquivo?' : 'O banco não pagou estes arquivos?',
  tom: 'atencao',
  mensagem: [
    'Estas diárias já foram num arquivo que se cancelou aqui. Cancelar não o tira do banco: se foi enviado, pode ter sido pago.',
    ...arquivos.map(({ texto }) => `• ${texto}`),
  ].join('\n'),
  aviso: 'Confira no extrato ou no retorno do banco: se ele pagou, a pessoa receberia duas vezes.',
  confirmar: 'O banco não pagou',
  cancelar: 'Voltar e conferir',
})
