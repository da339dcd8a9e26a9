import { useEffect, useState } from 'react'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { agoraEmMs, diaNoFuso } from '@/data/calendario/fuso'
import { temServidor } from '@/data/offline/useTemServidor'
import { guardarNoAparelho, lerDoAparelho } from './guardados'

const CHAVE_DO_DIA = 'tarvo.diaDosTurnos'
const CONFERIR_O_DIA_MS = 30_000

const ontem = (): Dia => somarDias(diaNoFuso(agoraEmMs()), -1)

/**
 * Desde quando um aparelho lê o que muda a cada dia. Só anda com o servidor por perto: a consulta de outro dia não tem cópia, e
 * sem rede a meia-noite apagaria a escala.
 */
export function useOntem(): Dia {
  const [dia, mudar] = useState(() => [lerDoAparelho(CHAVE_DO_DIA)].find(ehDiaIso) ?? ontem())
  useEffect(() => guardarNoAparelho(CHAVE_DO_DIA, dia), [dia])
  useEffect(() => {
    const relogio = setInterval(() => temServidor() && mudar(ontem()), CONFERIR_O_DIA_MS)
    return () => clearInterval(relogio)
  }, [])
  return dia
}
