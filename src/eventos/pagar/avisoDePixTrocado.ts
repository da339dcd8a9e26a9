import type { Prestador } from '@/cadastro/prestador'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { DIAS_DO_AVISO_DE_PIX, pixTrocadoNaFichaHaPouco } from '@/noites/alinhar/pixTrocado'

const A_VISTA = 8

const emLista = (nomes: readonly string[]): string[] => {
  const resto = nomes.length - A_VISTA
  return [...nomes.slice(0, A_VISTA).map(nome => `• ${nome}`), ...(resto > 0 ? ['', `…e mais ${resto}.`] : [])]
}

export function avisoDePixTrocado(nomes: readonly string[], confirmar: string): Promise<boolean> {
  const quem = [...new Set(nomes.filter(Boolean))]
  return pedirConfirmacao({
    titulo:
      quem.length === 1
        ? '1 pessoa trocou a chave PIX há pouco'
        : `${quem.length} pessoas trocaram a chave PIX há pouco`,
    tom: 'atencao',
    mensagem: [`Trocaram a chave PIX pelo link nos últimos ${DIAS_DO_AVISO_DE_PIX} dias:`, ...emLista(quem)].join('\n'),
    aviso: 'Se tiver qualquer dúvida sobre a troca, ligue para o telefone ANTIGO antes de pagar.',
    confirmar,
    cancelar: 'Voltar e conferir',
  })
}

/** Antes do arquivo do financeiro; sem ninguém que tenha trocado, não se pergunta. */
export async function perguntarDasChavesTrocadas(nomes: readonly string[]): Promise<boolean> {
  const quem = [...new Set(nomes.filter(Boolean))]
  if (!quem.length) return true
  const uma = quem.length === 1
  return pedirConfirmacao({
    titulo: uma ? 'Chave PIX trocada há pouco' : `${quem.length} chaves PIX trocadas há pouco`,
    tom: 'atencao',
    mensagem: [
      `${uma ? 'Esta pessoa trocou' : 'Estas pessoas trocaram'} a chave PIX pelo link nos últimos ${DIAS_DO_AVISO_DE_PIX} dias:`,
      ...emLista(quem),
    ].join('\n'),
    aviso: 'Se tiver qualquer dúvida sobre a troca, ligue para o telefone antigo antes de gerar o arquivo.',
    confirmar: 'Gerar o arquivo assim mesmo',
    cancelar: 'Voltar e conferir',
  })
}

/** As chaves que a própria empresa trocou na ficha, por quem e quando; sem nenhuma, não se pergunta. */
export async function perguntarDasTrocasNaFicha(
  itens: readonly { prestador: Prestador | null | undefined }[],
  confirmar: string,
): Promise<boolean> {
  const trocas = itens.flatMap(({ prestador }) => {
    const { em, por } = prestador?.pixTrocadoNaFicha ?? {}
    return prestador && pixTrocadoNaFichaHaPouco(prestador) ? `${prestador.nome}: ${dataHoraBrAs(em)}, por ${por}` : []
  })
  const quais = [...new Set(trocas)]
  if (!quais.length) return true
  return pedirConfirmacao({
    titulo: quais.length === 1 ? 'Chave PIX trocada na ficha' : `${quais.length} chaves PIX trocadas na ficha`,
    tom: 'atencao',
    mensagem: [`Nos últimos ${DIAS_DO_AVISO_DE_PIX} dias, a equipe trocou a chave de:`, ...emLista(quais)].join('\n'),
    aviso: 'Se não foi a própria pessoa que pediu, ligue para ela antes de pagar.',
    confirmar,
    cancelar: 'Voltar e conferir',
  })
}
