/*
 * Decides whether a profile may be removed, based on how many people's records use it according to
 * the server. confirmarRemocao asks for a new count each time, lets an unused profile go, refuses
 * users who are not administrators and asks administrators to confirm. It only answers true or
 * false; the caller takes the profile off the list. useUsoDosPerfis offers the same counts for
 * display.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useEffect, useState } from 'react'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { lerAtorAtual } from '@/sessao/atual'
import { motivoDoErro } from '@/sessao/erros/frases'
import { temPapel } from '@/sessao/permissoes/ator'
import type { PerfilBeneficio } from '../tipos'
import { nomeDoPerfil } from './perfis'
import { consequenciasDeRemover, MELHOR_ARQUIVAR, recusaDeRemover, type UsoDoPerfil } from './remocao'

/**
 * The import is only a type, so the server module does not enter the client bundle; the call is
 * resolved by name.
 */
const usoDosPerfis = noServidor<typeof import('./servidor/usoDosPerfis.funcao')>('usoDosPerfis')
export const removerPerfil = noServidor<typeof import('./servidor/removerPerfil.funcao')>('removerPerfil')

/** Nulo enquanto não se sabe. */
export function useUsoDosPerfis(ligado: boolean) {
  const [uso, setUso] = useState<Record<string, UsoDoPerfil> | null>(null)
  // Exists to be a dependency of the effect: raising it through recontar makes the count run
  // again.
  const [leituras, setLeituras] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: `leituras` só pede outra contagem
  useEffect(() => {
    if (!ligado) return
    // Belongs to this run of the effect. The cleanup turns it off, so a late answer cannot
    // overwrite a newer one or reach an unmounted component.
    let valendo = true
    // A failed count becomes null, the same as not known, and never reads as "no use".
    usoDosPerfis({})
      .catch(() => null)
      .then(lido => valendo && setUso(lido))
    return () => {
      valendo = false
    }
  }, [ligado, leituras])
  return { uso, recontar: () => setLeituras(n => n + 1) }
}

const perguntarAoAdmin = (nome: string, uso: UsoDoPerfil): Promise<boolean> =>
  pedirConfirmacao({
    tom: 'perigo',
    titulo: `Remover o perfil "${nome}", que está em uso?`,
    mensagem: [
      consequenciasDeRemover(uso)
        .map(frase => `• ${frase}.`)
        .join('\n'),
      MELHOR_ARQUIVAR,
      'Você é o administrador: pode remover mesmo assim.',
    ].join('\n\n'),
    detalhes: [
      { rotulo: 'Fichas que usam hoje', valor: uso.hoje },
      { rotulo: 'Fichas que usaram antes', valor: uso.antes },
    ],
    aviso: 'O perfil só sai de vez ao Salvar os parâmetros. Arquivar é o caminho que mantém o passado certo.',
    confirmar: 'Remover mesmo assim',
    cancelar: 'Manter o perfil',
  })

/** Verdadeiro quando o perfil pode sair da tela. */
export async function confirmarRemocao(perfil: PerfilBeneficio, notify: Notificar): Promise<boolean> {
  const nome = nomeDoPerfil(perfil)
  // Shows the reason and returns false, so each refusal below is a single return.
  const recusar = (frase: string) => {
    notify(frase, 'error')
    return false
  }
  let uso: UsoDoPerfil | undefined
  try {
    // Asks the server again instead of taking the count from a screen, which may be out of date by
    // now.
    uso = (await usoDosPerfis({}))[perfil.id]
  } catch (erro) {
    // When the count fails, the profile stays: without it nobody can tell who would lose the
    // profile.
    return recusar(
      `Não consegui conferir quantas fichas usam o perfil "${nome}" (${motivoDoErro(erro)}), e por isso não removi. Tente de novo.`,
    )
  }
  // The server lists no use for this id, so there is nothing to ask or warn about.
  if (!uso) return true
  const ator = lerAtorAtual()
  // A missing actor is refused like one without the Admin role.
  if (!ator || !temPapel(ator, 'Admin')) return recusar(recusaDeRemover(nome, uso))
  if (!(await perguntarAoAdmin(nome, uso))) return false
  // Sent only after the administrator agrees, and it speaks of Salvar because the removal so far
  // affects just the form.
  notify(
    `Perfil removido da tela. Depois de Salvar: ${uso.hoje} ficha(s) ficam sem perfil e ${uso.antes} perdem o perfil de meses anteriores.`,
  )
  return true
}
