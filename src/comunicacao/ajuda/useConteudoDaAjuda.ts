/*
 * Loads the help content on demand and narrows it to what the signed-in person may open. The
 * content is kept at module level, so a later mount starts with it already in state and skips the
 * load. The effect fetches, the memo filters by permission, and a counter drives new attempts
 * after a failure.
 */
import { useCallback, useEffect, useMemo, useState } from 'react'
import type { Artigo } from '@/data/salas/artigo'
import { useAuth } from '@/sessao/contexto'
import { abridorDeTelas } from '@/sessao/permissoes/decidir'
import { carregarModulo } from '@/shell/erros/carregarModulo'
import type { ConteudoDaAjuda } from './conteudo/conteudo'
import type { Aula } from './tipos'

/** Fica para a página toda: quem abre a ajuda de novo já a tem. */
let carregado: ConteudoDaAjuda | undefined

async function carregar(): Promise<ConteudoDaAjuda> {
  // Assigned only after the import succeeds, so a failure leaves it empty and the next call tries
  // again.
  carregado ??= (await carregarModulo(() => import('./conteudo/conteudo'))).conteudoDaAjuda
  return carregado
}

/**
 * One shared array keeps the same reference between renders, so dependents do not see a change
 * where there is none.
 */
const NENHUM: never[] = []

/** O conteúdo da ajuda, e a parte dele que fala de telas que esta pessoa abre. */
export function useConteudoDaAjuda(ativo = true) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const [modulo, setModulo] = useState(carregado)
  const [erro, setErro] = useState<string | null>(null)
  const [tentativa, setTentativa] = useState(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: cada tentativa carrega de novo
  useEffect(() => {
    if (!ativo || modulo) return
    // Turned off by the cleanup, so an answer that arrives after unmounting or after a newer
    // attempt touches no state.
    let vale = true
    carregar().then(
      chegou => vale && setModulo(chegou),
      (falha: unknown) => {
        if (!vale) return
        const motivo = falha instanceof Error ? falha.message : String(falha)
        setErro(`Não consegui carregar os artigos (${motivo}). Confira a internet e tente de novo.`)
      },
    )
    return () => {
      vale = false
    }
  }, [ativo, modulo, tentativa])

  const tentarDeNovo = useCallback(() => {
    // Clearing the error brings "carregando" back to true; the counter is what makes the effect
    // run again.
    setErro(null)
    setTentativa(n => n + 1)
  }, [])

  const [visiveis, aulas] = useMemo((): [readonly Artigo[], readonly Aula[]] => {
    if (!modulo || (!role && !isSuperAdmin)) return [NENHUM, NENHUM]
    if (isSuperAdmin) return [modulo.ARTIGOS, modulo.AULAS]
    const abre = abridorDeTelas(role, permissoes)
    // One screen the person can open is enough. Content that lists no screens is shown only to the
    // super admin.
    const dela = ({ telas }: { telas: readonly string[] }) => telas.some(abre)
    return [modulo.ARTIGOS.filter(dela), modulo.AULAS.filter(dela)]
  }, [modulo, role, permissoes, isSuperAdmin])

  return { modulo, visiveis, aulas, erro, carregando: ativo && !modulo && !erro, tentarDeNovo }
}
