/*
 * Asks, for each ATIVO link, whether ACESSOS holds at least one 'sessao' or 'entrada' record of
 * that uid, and gathers the answers by uid as they arrive. An id still without a key has not been
 * answered yet.
 */
import { limitar, onde } from '@nuvem/cliente/banco'
import { useEffect, useState } from 'react'
import type { Registro } from '@/data/leituras/colecoes'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { motivoDoErro } from '@/sessao/erros/frases'
import { ACESSOS, type AcessoDoContador } from '../tipos'

async function jaEntrou(uid: string): Promise<boolean | null> {
  try {
    const entradas = await lerUmaVez<Registro>(
      ACESSOS,
      onde('uid', '==', uid),
      onde('tipo', 'in', ['sessao', 'entrada']),
      limitar(1),
    )
    return entradas.length > 0
  } catch (erro) {
    console.warn('[Central] sessão do contador', motivoDoErro(erro))
    return null
  }
}

/** De cada acesso ativo, se o contador entrou alguma vez; nulo quando não se pôde saber. */
export function useJaEntrou(vinculos: readonly AcessoDoContador[]): Record<string, boolean | null> {
  const [respostas, setRespostas] = useState<Record<string, boolean | null>>({})
  // Sorted and joined into one string, so a new array with the same ids does not repeat the
  // queries.
  const uids = vinculos
    .flatMap(({ id, situacao }) => (situacao === 'ATIVO' ? [id] : []))
    .sort()
    .join()
  useEffect(() => {
    let aqui = true
    // With no active link, ''.split(',') gives [''], which the filter drops.
    for (const uid of uids.split(',').filter(Boolean))
      void jaEntrou(uid).then(entrou => aqui && setRespostas(atuais => ({ ...atuais, [uid]: entrou })))
    return () => {
      aqui = false
    }
  }, [uids])
  return respostas
}
