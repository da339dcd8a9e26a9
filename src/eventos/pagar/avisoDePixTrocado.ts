import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { DIAS_DO_AVISO_DE_PIX } from '@/noites/alinhar/pixTrocado'

const A_VISTA = 8

export function avisoDePixTrocado(nomes: readonly string[], confirmar: string): Promise<boolean> {
  const quem = [...new Set(nomes.filter(Boolean))]
  const resto = quem.length - A_VISTA
  return pedirConfirmacao({
    titulo:
      quem.length === 1
        ? '1 pessoa trocou a chave PIX há pouco'
        : `${quem.length} pessoas trocaram a chave PIX há pouco`,
    tom: 'atencao',
    mensagem: [
      `Trocaram a chave PIX pelo link nos últimos ${DIAS_DO_AVISO_DE_PIX} dias:`,
      ...quem.slice(0, A_VISTA).map(nome => `• ${nome}`),
      ...(resto > 0 ? ['', `…e mais ${resto}.`] : []),
    ].join('\n'),
    aviso: 'Se tiver qualquer dúvida sobre a troca, ligue para o telefone ANTIGO antes de pagar.',
    confirmar,
    cancelar: 'Voltar e conferir',
  })
}
