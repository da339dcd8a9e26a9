/*
 * Draws the action buttons of an invoice from the set that useAcoesDaFatura works out for it: a
 * spinner while busy, up to two direct buttons and a menu for the rest. BotoesDaFatura only
 * renders what it is given, so a list can reuse it in a compact form. AcoesDaFatura calls the hook
 * itself and must also mount the hook's windows, plus the credit note button while the invoice is
 * not cancelled.
 */
import { LoaderCircle } from 'lucide-react'
import { faturaCancelada } from '@/data/empresa/faturas'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDaNotaDeCredito } from '../fatura/JanelaDaNotaDeCredito'
import type { Fatura } from '../tipos'
import { useAcoesDaFatura } from './useAcoesDaFatura'

type Acoes = ReturnType<ReturnType<typeof useAcoesDaFatura>['acoesDe']>

export function BotoesDaFatura({ principal, porMandar, outras, ocupada, naLista }: Acoes & { naLista?: boolean }) {
  const aoLado = naLista ? undefined : porMandar
  // Compared by reference, so the action shown beside the principal one leaves the menu only if
  // outras holds that same object. In a list aoLado is undefined and nothing is filtered out.
  const noMenu = outras.filter(acao => acao !== aoLado)
  return (
    <div className="flex flex-wrap items-center justify-end gap-2 in-[td]:flex-nowrap">
      {ocupada && <LoaderCircle aria-label="Trabalhando" size={16} className="animate-spin text-slate-500" />}
      {aoLado && (
        <Botao variante="secundario" disabled={ocupada} onClick={aoLado.aoClicar}>
          {aoLado.rotulo}
        </Botao>
      )}
      {principal && (
        <Botao variante={naLista ? 'escritorio' : 'primario'} disabled={ocupada} onClick={principal.aoClicar}>
          {principal.rotulo}
        </Botao>
      )}
      {noMenu.length > 0 && (
        <MenuDeAcoes
          rotulo={!naLista && 'Mais'}
          rotuloAcessivel={naLista ? 'Mais' : undefined}
          variante={naLista ? 'escritorio' : 'secundario'}
          itens={noMenu}
        />
      )}
    </div>
  )
}

export function AcoesDaFatura({ fatura }: { fatura: Fatura }) {
  const { acoesDe, janelas, abrirNotasDeCredito } = useAcoesDaFatura()
  return (
    <>
      {abrirNotasDeCredito && !faturaCancelada(fatura) && (
        <BotaoDaNotaDeCredito fatura={fatura} aoAbrir={abrirNotasDeCredito} />
      )}
      <BotoesDaFatura {...acoesDe(fatura)} />
      {janelas}
    </>
  )
}
