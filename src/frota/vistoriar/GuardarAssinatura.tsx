/*
 * Keeps a signature per organisation and user and draws either the stored image or the box that
 * offers to keep the next one. The hook holds the state and the component only displays it, so the
 * form can also use the stored image to sign.
 */
import { useState } from 'react'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import { guardarAssinatura, lerAssinaturaGuardada } from './assinaturaGuardada'

/** A assinatura que a pessoa deixou neste telefone, para não a desenhar a cada vistoria. */
export function useAssinaturaGuardada(orgId: string, uid: string) {
  const [guardar, setGuardar] = useState(false)
  // Read once, on mount; a later change of orgId or uid doesn't read it again.
  const [guardada, setGuardada] = useState(() => lerAssinaturaGuardada(orgId, uid))
  return {
    guardada,
    guardar,
    setGuardar,
    aoAssinar(assinatura: string) {
      // Leaves `guardada` as it was, so the new signature shows up the next time the hook mounts.
      if (guardar) guardarAssinatura(orgId, uid, assinatura)
    },
    esquecer() {
      guardarAssinatura(orgId, uid, null)
      setGuardada(null)
    },
  }
}

type Props = Omit<ReturnType<typeof useAssinaturaGuardada>, 'aoAssinar'>

export function GuardarAssinatura({ guardada, guardar, setGuardar, esquecer }: Props) {
  return guardada ? (
    <div className="flex flex-wrap items-center gap-3 text-sm text-slate-600">
      <img src={guardada} alt="A sua assinatura guardada" className="h-12 rounded border border-slate-200 bg-white" />
      <span>A sua assinatura está guardada neste aparelho.</span>
      <Botao variante="fantasma" onClick={esquecer}>
        Esquecer
      </Botao>
    </div>
  ) : (
    <LinhaDeMarcar checked={guardar} aoMudar={setGuardar} detalhe="Fica só neste telefone, e só você a usa.">
      Guardar a minha assinatura para as próximas
    </LinhaDeMarcar>
  )
}
