/*
 * Picks the component for the screen named in the address and shows a skeleton while it loads.
 */
import { Suspense } from 'react'
import { EsqueletoDoPortal, VazioDoPortal } from './blocos/estados'
import { BotaoDoPortal } from './blocos/kit'
import { usePortal } from './contexto'
import { type PropsDaTela, TELAS_DO_PORTAL } from './telasDoPortal'

export function TelaAtual({ pedirSaida }: PropsDaTela) {
  const { tela, voltar } = usePortal()
  // The name comes from the address, so only own keys count; "constructor" would otherwise find a
  // member inherited from Object.
  const Tela = Object.hasOwn(TELAS_DO_PORTAL, tela) ? TELAS_DO_PORTAL[tela] : undefined
  if (!Tela)
    return (
      <VazioDoPortal
        titulo="Esta página não existe"
        texto="O endereço pode estar errado."
        acao={<BotaoDoPortal aoClicar={() => voltar('')}>Ir para o início</BotaoDoPortal>}
      />
    )
  return (
    <Suspense fallback={<EsqueletoDoPortal />}>
      <Tela pedirSaida={pedirSaida} />
    </Suspense>
  )
}
