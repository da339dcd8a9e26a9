/*
 * Handles taking devices off the list: a question for a single removal, another for a bulk
 * clean-up, and the bulk deletion itself. The questions delete nothing and the deletion asks
 * nothing, so callers must await a true answer before they delete.
 */
import { deleteItem } from '@/data/gravacao/itens'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import { abaDoAparelho, ESPECIES_DE_APARELHO, nomeDoAparelho } from './situacaoDoAparelho'

/**
 * A device that is not blocked resolves to true with no dialog, since removing it lifts no block.
 */
export const confirmarRemocao = async (aparelho: Aparelho): Promise<boolean> =>
  !aparelho.bloqueado ||
  pedirConfirmacao({
    titulo: 'Remover um aparelho bloqueado?',
    tom: 'perigo',
    mensagem: 'Este aparelho está bloqueado. Removê-lo da lista tira o bloqueio.',
    detalhes: [
      { rotulo: 'Aparelho', valor: nomeDoAparelho(aparelho) },
      ...(aparelho.modelo ? [{ rotulo: 'Modelo', valor: aparelho.modelo }] : []),
      { rotulo: 'Tipo', valor: ESPECIES_DE_APARELHO[abaDoAparelho(aparelho)].rotulo },
    ],
    aviso: 'Se ele entrar de novo, volta a funcionar normalmente. Para barrar, mantenha bloqueado.',
    confirmar: 'Remover mesmo assim',
    cancelar: 'Manter bloqueado',
  })

export const confirmarLimpeza = (n: number): Promise<boolean> =>
  pedirConfirmacao({
    titulo: `Excluir ${n === 1 ? '1 aparelho sumido' : `${n} aparelhos sumidos`} há mais de 30 dias?`,
    tom: 'perigo',
    mensagem:
      'Eles saem da lista. Se algum entrar de novo com um login, reaparece sozinho — mas sem o apelido.\n\nOs bloqueados ficam (excluir um bloqueado tiraria o bloqueio).',
    detalhes: [
      { rotulo: 'Aparelhos a excluir', valor: n },
      { rotulo: 'Sem aparecer há', valor: 'mais de 30 dias' },
    ],
    aviso: 'O apelido de cada um se perde.',
    confirmar: n === 1 ? 'Excluir 1 aparelho' : `Excluir ${n} aparelhos`,
    cancelar: 'Voltar',
  })

/** Um por um, e o que falha não segura os outros. Responde quantos saíram. */
export async function excluirAparelhos(aparelhos: readonly Aparelho[]): Promise<number> {
  // The list is taken as given, blocked devices included, so it must be screened beforehand, as
  // estaSumido does.
  let excluidos = 0
  for (const { id } of aparelhos)
    try {
      // Awaited inside the try so that a rejection lands in the catch and the count rises just for
      // completed deletions.
      await deleteItem('aparelhos', id)
      excluidos++
    } catch (erro) {
      console.warn('[central de aparelhos] não consegui excluir', id, motivoDoErro(erro))
    }
  return excluidos
}
