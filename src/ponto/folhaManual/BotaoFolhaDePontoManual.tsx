/*
 * Shows a button, full or icon-only, that opens the window for manual timesheets, whose code is
 * loaded on demand.
 */
import { Printer } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'

/**
 * lazy expects a module with a default export, so the named one is wrapped as default.
 */
const JanelaDaFolhaManual = lazy(async () => ({ default: (await import('./JanelaDaFolhaManual')).JanelaDaFolhaManual }))

interface Props {
  /** Sem ele, a janela pergunta de que grupo são as folhas. */
  funcionarioId?: string
  rotulo?: string
  compacto?: boolean
}

export function BotaoFolhaDePontoManual({ funcionarioId, rotulo = 'Folha de ponto manual', compacto }: Props) {
  // The window is mounted only while this is true, so closing it discards the choices held in its
  // state.
  const [aberta, setAberta] = useState(false)
  const icone = <Printer aria-hidden size={16} />
  return (
    <>
      {compacto ? (
        <BotaoIcone title={rotulo} onClick={() => setAberta(true)}>
          {icone}
        </BotaoIcone>
      ) : (
        <Botao variante="secundario" icone={icone} onClick={() => setAberta(true)}>
          {rotulo}
        </Botao>
      )}
      <Suspense>
        {aberta && <JanelaDaFolhaManual funcionarioId={funcionarioId} aoFechar={() => setAberta(false)} />}
      </Suspense>
    </>
  )
}
