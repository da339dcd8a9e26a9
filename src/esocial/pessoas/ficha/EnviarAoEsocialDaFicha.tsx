/*
 * Shows the button that opens the sending window and holds only whether it is open.
 */
import { lazy, Suspense, useState } from 'react'
import type { Funcionario } from '@/cadastro/tipos'
import { Botao } from '@/data/ui/pagina/Botao'
import type { EscolhaDaFicha } from './enviarPelaFicha'

// A janela traz os montadores dos eventos: só se carrega quando alguém a abre.
const JanelaDoEnvio = lazy(async () => ({ default: (await import('./JanelaDoEnvio')).JanelaDoEnvio }))

interface Props {
  f: Funcionario
  rotulo?: string
  situacaoInicial?: EscolhaDaFicha
}

export function EnviarAoEsocialDaFicha({ f, rotulo = 'Enviar ao eSocial', situacaoInicial }: Props) {
  const [aberta, setAberta] = useState(false)
  // The window is mounted only while open, so closing it discards what was typed and the next
  // opening starts from the record again. Suspense has no fallback: nothing shows while the code
  // loads.
  return (
    <>
      <Botao variante="secundario" onClick={() => setAberta(true)}>
        {rotulo}
      </Botao>
      <Suspense>
        {aberta && <JanelaDoEnvio f={f} situacaoInicial={situacaoInicial} aoFechar={() => setAberta(false)} />}
      </Suspense>
    </>
  )
}
