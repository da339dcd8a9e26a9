/*
 * Lays out the face laboratory: the ruler, mutirão and camera panels one below another, with the
 * control that loads both engines in the title's actions. The panels receive no props, so
 * readiness isn't handed down from Motores; the camera panel asks doisMotoresProntos for itself
 * when a job starts.
 */
import { useState } from 'react'
import { loadFaceModels } from '@/data/rosto/face'
import { carregarMotorV2 } from '@/data/rosto/faceV2'
import { motorFacialEmUso } from '@/data/rosto/motor'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { doisMotoresProntos } from './bancada'
import { PainelDaCamera } from './PainelDaCamera'
import { PainelDaRegua } from './PainelDaRegua'
import { PainelDoMutirao } from './PainelDoMutirao'

function Motores() {
  const notify = useToast()
  // Given as a function, so React uses it for the initial state; engines loaded earlier show the
  // badge straight away.
  const [prontos, setProntos] = useState(doisMotoresProntos)
  const [carregando, setCarregando] = useState(false)

  async function carregar() {
    setCarregando(true)
    await Promise.all([loadFaceModels(), carregarMotorV2()]).catch(falha => notify(falha, 'error'))
    // Asks again instead of assuming success: if a caught failure left an engine out, the button
    // comes back enabled for another try.
    setProntos(doisMotoresProntos())
    setCarregando(false)
  }

  if (prontos) return <Selo tom="ok">Motores v1 e v2 prontos, em {motorFacialEmUso()}</Selo>
  return (
    <Botao variante="secundario" disabled={carregando} onClick={carregar}>
      {carregando ? 'Carregando os motores…' : 'Carregar os dois motores'}
    </Botao>
  )
}

export const LabFacePage = () => (
  <Pagina>
    <TituloDaPagina
      titulo="Laboratório do rosto"
      subtitulo="Mede o reconhecimento nos rostos desta empresa e neste aparelho. Nada aqui muda a régua."
      acoes={<Motores />}
    />
    <PainelDaRegua />
    <PainelDoMutirao />
    <PainelDaCamera />
  </Pagina>
)
