import { bancoDeDados, colecaoPorCaminho } from '@nuvem/cliente/banco'
import { useEffect, useSyncExternalStore } from 'react'
import { classeDoErro } from '@/sessao/erros/classes'
import { escutar } from '../leituras/escutar'
import { useAmbiente } from '../leituras/ganchos'
import {
  aplicarLinhasPublicadas,
  fonteDaBase,
  type LinhaPublicada,
  linhasGlobaisDaBase,
  ouvirFonteDaBase,
} from './fonte'
import type { BaseParaCalculo } from './linhas'

/** Para a tela que mostra uma conta: ela se refaz quando a plataforma publica uma tabela nova. */
export const useFonteDaBase = (): BaseParaCalculo => useSyncExternalStore(ouvirFonteDaBase, fonteDaBase)

/** Traz para as contas desta página as tabelas que a plataforma publica: o salário mínimo e o INSS mudam todo janeiro. */
export function SincronizadorDaBase() {
  const ambiente = useAmbiente()
  useEffect(() => {
    if (!ambiente) return
    const parar = escutar(colecaoPorCaminho(bancoDeDados, 'fiscal_global_valores'), {
      next: ({ docs }) =>
        aplicarLinhasPublicadas(
          linhasGlobaisDaBase(
            docs.map((doc): LinhaPublicada => ({ ...doc.data(), id: doc.id })),
            ambiente,
          ),
        ),
      error: erro => {
        // Sair do sistema encerra esta leitura como todas as outras.
        if (classeDoErro(erro) !== 'unauthenticated')
          console.error('[base] as contas seguem com as tabelas que vieram com o aplicativo', erro)
      },
    })
    return () => {
      parar()
      aplicarLinhasPublicadas([])
    }
  }, [ambiente])
  return null
}
