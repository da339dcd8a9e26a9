import { useEffect, useState } from 'react'

const falhadas = new Set<() => void>()

/** As leituras da tela que falharam perguntam outra vez; as outras ficam como estão. */
export function lerDeNovo(): void {
  for (const ler of falhadas) ler()
}

/** Quantas vezes se pediu de novo a leitura que falhou: com outro número, ela recomeça. */
export function useNovaTentativa(falhou: boolean): number {
  const [vez, setVez] = useState(0)
  useEffect(() => {
    if (!falhou) return
    const ler = () => setVez(feitas => feitas + 1)
    falhadas.add(ler)
    return () => void falhadas.delete(ler)
  }, [falhou])
  return vez
}
