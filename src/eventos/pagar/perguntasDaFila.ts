/*
 * Totals queue lines and words the confirmation for two actions: aligning rates with the price of
 * the vaga, and returning stuck ones to the queue. These functions only build the question; asking
 * it and acting on the answer is up to the caller.
 */
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import type { LinhaDaFila } from './filaDasDiarias'

export const somarDiarias = (linhas: readonly LinhaDaFila[]): number =>
  somaDe(linhas, ({ valorCentavos }) => valorCentavos)

/**
 * Expects lines whose vagaCentavos is set: a null would add 0 to the second total while still
 * counting in the first. Two lines of 15000 with vagas of 18000 and 16000 show R$ 300,00 today and
 * R$ 340,00 after.
 */
export function perguntaDeAlinhar(foraDaVaga: readonly LinhaDaFila[]): PedidoDeConfirmacao {
  const n = foraDaVaga.length
  const rotulo = n === 1 ? 'Alinhar a diária' : `Alinhar ${n} diárias`
  return {
    titulo: `${rotulo} pelo valor da vaga?`,
    tom: 'atencao',
    mensagem:
      'Cada diária passa a valer o preço atual da vaga do evento. O valor anterior de cada pessoa fica registrado.',
    detalhes: [
      { rotulo: 'Diárias', valor: n },
      { rotulo: 'Total hoje', valor: formatarCentavos(somarDiarias(foraDaVaga)) },
      {
        rotulo: 'Total pela vaga',
        valor: formatarCentavos(foraDaVaga.reduce((soma, { vagaCentavos }) => soma + (vagaCentavos ?? 0), 0)),
      },
    ],
    confirmar: rotulo,
  }
}

/**
 * Exactly 1 takes the singular; any other count, 0 included, reads as plural.
 */
export const perguntaDeSoltar = (presas: number): PedidoDeConfirmacao => ({
  titulo: presas === 1 ? 'Devolver a diária presa para a fila?' : `Devolver as ${presas} diárias presas para a fila?`,
  tom: 'atencao',
  mensagem:
    'Estas diárias estão marcadas como "em remessa", mas nenhuma remessa registrada contém essas diárias. Devolver para a fila permite gerar a remessa de novo.',
  detalhes: [{ rotulo: 'Diárias presas', valor: presas }],
  aviso: 'Se você já subiu no banco o arquivo antigo dessas diárias, não devolva — o pessoal receberia duas vezes.',
  confirmar: 'Devolver para a fila',
  cancelar: 'Voltar',
})
