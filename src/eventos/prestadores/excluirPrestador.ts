/*
 * Removes a registration in two calls to the same action: the first asks what is still unpaid, the
 * second deletes. Between them the user must confirm, with the unpaid count and the blocked status
 * feeding the warning. Giving up there means the delete call is not made.
 */
import type { Prestador } from '@/cadastro/prestador'
import { pluralizar, primeiroNome } from '@/data/texto/basico'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { acaoDoPrestador } from './acaoDoPrestador'

/**
 * Both warnings can apply together and are joined by a space. With neither, the joined text is
 * empty and becomes undefined, so the dialog gets no warning.
 */
export const avisoDaExclusao = ({ status }: Pick<Prestador, 'status'>, semPagar: number): string | undefined =>
  [
    semPagar > 0 &&
      `${pluralizar(semPagar, 'diária ainda não foi paga', 'diárias ainda não foram pagas')}: sem a ficha, não há chave PIX.`,
    // É pelo rosto e pelo CPF dela que se reconhece quem tenta voltar.
    status === 'Bloqueado' && 'O bloqueio vai com a ficha: a pessoa pode se cadastrar de novo pelo link.',
  ]
    .filter(Boolean)
    .join(' ') || undefined

/** Responde a frase a dizer; nula, quando se desiste. */
export async function excluirPrestador(ficha: Prestador): Promise<string | null> {
  const { id, nome } = ficha
  const antes = await acaoDoPrestador({ acao: 'antesDeExcluir', prestadorId: id })
  // A reply without this count is read as zero.
  const semPagar = ('semPagar' in antes && antes.semPagar) || 0
  const sim = await pedirConfirmacao({
    titulo: `Excluir ${nome}?`,
    tom: 'perigo',
    mensagem:
      'O cadastro, o rosto e a foto são apagados, e a pessoa sai das escalas que ainda vêm. Presenças, com a foto tirada na porta, e pagamentos ficam.',
    aviso: avisoDaExclusao(ficha, semPagar),
    confirmar: 'Excluir o prestador',
  })
  if (!sim) return null
  const feito = await acaoDoPrestador({ acao: 'excluir', prestadorId: id })
  // Zero, or a reply without the number, leaves the schedule part out of the sentence.
  const quantos = 'retirado' in feito ? feito.retirado : 0
  return `${primeiroNome(nome)} excluído — rosto e foto apagados${quantos ? `, retirado de ${quantos} escala(s)` : ''}. Pode se recadastrar pelo link.`
}
