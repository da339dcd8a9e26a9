import { LoaderCircle } from 'lucide-react'
import { faturaCancelada } from '@/data/empresa/faturas'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDaNotaDeCredito } from '../fatura/JanelaDaNotaDeCredito'
import type { Fatura } from '../tipos'
import { useAcoesDaFatura } from './useAcoesDaFatura'

type Acoes = ReturnType<ReturnType<typeof useAcoesDaFatura>['acoesDe']>

export const BotoesDaFatura = ({ principal, outras, ocupada, naLista }: Acoes & { naLista?: boolean }) => (
  <div className="flex items-center justify-end gap-2">
    {ocupada && <LoaderCircle aria-label="Trabalhando" size={16} className="animate-spin text-slate-500" />}
    {principal && (
      <Botao variante={naLista ? 'escritorio' : 'primario'} disabled={ocupada} onClick={principal.aoClicar}>
        {principal.rotulo}
      </Botao>
    )}
    {outras.length > 0 && (
      <MenuDeAcoes
        rotulo={!naLista && 'Mais'}
        rotuloAcessivel={naLista ? 'Mais' : undefined}
        variante={naLista ? 'escritorio' : 'secundario'}
        itens={outras}
      />
    )}
  </div>
)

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
