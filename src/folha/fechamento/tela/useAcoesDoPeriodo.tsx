/*
 * Gives a screen the eSocial actions for one period, together with the dialogs they need. abrir
 * chooses which period dialog is shown, while aprovar hands the payroll drafts to
 * useAcoesDoEsocial, whose own dialog comes back inside janelas. Unless the screen renders
 * janelas, neither appears.
 */
import { useState } from 'react'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { cuidaDoEsocial } from '@/cadastro/esocial/direitos'
import { useAcoesDoEsocial } from '@/esocial/confirmacao/useAcoesDoEsocial'
import { AcaoDoPeriodo, type NomeDaAcaoDoPeriodo } from '@/esocial/mes/AcaoDoPeriodo'
import { useAuth } from '@/sessao/contexto'
import type { FechamentoDoMes } from './useFechamentoDoMes'

/** Gerar, aprovar, fechar e reabrir no eSocial o mês, ou o ano do 13º. A tela põe `janelas` em algum lugar. */
export function useAcoesDoPeriodo({ empresa, ambiente, eventos }: FechamentoDoMes, perApur: string) {
  const { ator } = useAuth()
  const [acao, abrir] = useState<NomeDaAcaoDoPeriodo | null>(null)
  const { pedir, janela } = useAcoesDoEsocial(() => empresa?.nome ?? '')
  const ligado = !!empresa && !!ambiente && ambiente !== 'desligado'
  // perApur may be a month or a year, and the comparison is exact, so approving a month leaves the
  // drafts of the 13th alone. The family test keeps out registration events.
  const rascunhos = eventos.filter(
    e =>
      e.competencia === perApur &&
      e.ambiente === ambiente &&
      e.situacao === 'rascunho' &&
      doCatalogo(e.codigo)?.familia === 'folha',
  )
  return {
    abrir,
    podeAgir: ligado && !!ator && cuidaDoEsocial(ator),
    aAprovar: rascunhos.length,
    // Approves the very list counted in aAprovar, so the number on screen and the request agree.
    aprovar: () => pedir('aprovar', rascunhos),
    janelas: (
      <>
        {janela}
        {acao && ligado && (
          <AcaoDoPeriodo
            acao={acao}
            empresa={empresa}
            ambiente={ambiente}
            perApur={perApur}
            aoFechar={() => abrir(null)}
          />
        )}
      </>
    ),
  }
}
