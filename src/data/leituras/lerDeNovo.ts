import { useEffect, useState, useSyncExternalStore } from 'react'

const falhadas = new Set<() => void>()
const telas = new Set<() => void>()

/** As leituras da tela que falharam perguntam outra vez; as outras ficam como estão. */
function lerDeNovo(): void {
  for (const ler of falhadas) ler()
}

function acompanhar(avisar: () => void) {
  telas.add(avisar)
  return () => void telas.delete(avisar)
}

/** Para "Tentar de novo"; nada, quando não há leitura que se possa repetir. */
export const useLerDeNovo = (): (() => void) | undefined =>
  useSyncExternalStore(acompanhar, () => (falhadas.size ? lerDeNovo : undefined))

/** Quantas vezes se pediu de novo a leitura que falhou: com outro número, ela recomeça. */
export function useNovaTentativa(falhou: boolean): number {
  const [vez, setVez] = useState(0)
  useEffect(() => {
    if (!falhou) return
    const ler = () => setVez(feitas => feitas + 1)
    falhadas.add(ler)
    for (const avisar of telas) avisar()
    return () => {
      falhadas.delete(ler)
      for (const avisar of telas) avisar()
    }
  }, [falhou])
  return vez
}
