/*
 * Writes cost centres to `centros_custo`: archives or reactivates one, creates the suggested
 * structure, or saves a form. The first two check the rules themselves and report through
 * `notify`, failures included. Saving does neither: it expects a record that was already checked,
 * returns the success sentence and lets a failed write reach the caller.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem, updateItem } from '@/data/gravacao/itens'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type CentroDeCusto, centroAtivo } from './centrosDeCusto'
import {
  ESTRUTURA_SUGERIDA,
  formularioDoCentro,
  recusaDoArquivamento,
  registroDoCentro,
  validarCentroDeCusto,
} from './formularioDoCentro'

export async function arquivarOuReativar(centro: CentroDeCusto, centros: readonly CentroDeCusto[], notify: Notificar) {
  const recusa = recusaDoArquivamento(centro, centros)
  if (recusa) return notify(recusa, 'error')
  // The same action goes both ways: the new state is the opposite of the present one.
  const ativo = !centroAtivo(centro)
  try {
    await updateItem('centros_custo', centro.id, { ativo })
    notify(
      ativo ? 'Centro reativado — volta ao seletor.' : 'Centro arquivado — sai do seletor; o histórico fica.',
      'success',
    )
  } catch (erro) {
    notify(`Não consegui mudar: ${motivoDoErro(erro)}.`, 'error')
  }
}

export async function criarEstruturaSugerida(centros: readonly CentroDeCusto[], notify: Notificar) {
  // Leaves out suggestions whose name or code is already taken, so running it again creates just
  // what is missing.
  const livres = ESTRUTURA_SUGERIDA.filter(form => !validarCentroDeCusto(form, centros).length)
  for (const [n, form] of livres.entries())
    try {
      // Written one at a time, so that `n` is the number already stored when one fails: an error
      // on the third says that 2 were kept.
      await addItem('centros_custo', { ...registroDoCentro(form), ativo: true })
    } catch (erro) {
      return notify(`Parei no ${n + 1}º: ${motivoDoErro(erro)}. Os ${n} anteriores ficaram gravados.`, 'error')
    }
  const criados = `${livres.length} centros de custo criados. Ajuste nomes e responsáveis à vontade.`
  notify(livres.length ? criados : 'A estrutura sugerida já existe.', 'success')
}

/** `aberto` é o centro como o formulário o recebeu; sem `id`, cria. Responde o que dizer. */
export async function salvarCentro(
  registro: Omit<CentroDeCusto, 'id'>,
  aberto: Partial<CentroDeCusto>,
): Promise<string> {
  if (aberto.id) {
    // Passes the opened centre through the same conversion as the edited one, so an empty field is
    // null on both sides and doesn't look like a change.
    const antes = registroDoCentro(formularioDoCentro(aberto), aberto.responsavelNome)
    await gravarEdicao('centros_custo', aberto.id, antes, registro)
    return 'Centro de custo atualizado — o nome novo vale para todo o histórico.'
  }
  await addItem('centros_custo', { ...registro, ativo: true })
  return `Centro de custo "${registro.nome}" criado — já aparece no lançamento.`
}
