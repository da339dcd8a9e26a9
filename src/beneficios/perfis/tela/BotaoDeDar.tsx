/*
 * Shows a small button that gives a saved profile to the listed fichas. It renders nothing for an
 * empty list and a reminder to save first while the profile has no stored version. The button
 * stays disabled during the write and for users who may not give profiles.
 */
import { LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import type { PerfilBeneficio } from '../../tipos'
import { darPerfis, podeDarPerfil } from '../darPerfil'

interface Props {
  fichas: readonly Funcionario[]
  /** Ausente enquanto o perfil só existe na tela. */
  salvo: PerfilBeneficio | undefined
  aoGravar: () => void
}

export function BotaoDeDar({ fichas, salvo, aoGravar }: Props) {
  const notify = useToast()
  const { ator } = useAuth()
  const { config } = useParametrosDP()
  const [dando, setDando] = useState(false)
  if (!fichas.length) return null
  if (!salvo)
    return (
      <span
        title="Clique em Salvar no topo dos Parâmetros; depois o perfil pode ser dado às fichas"
        className="text-xs text-amber-800"
      >
        salve para dar
      </span>
    )
  const dar = async () => {
    setDando(true)
    // Passes the stored profile, not the one being edited on screen. The parent is told only when
    // darPerfis reports success.
    if (await darPerfis([{ perfil: salvo, fichas }], config, notify)) aoGravar()
    setDando(false)
  }
  return (
    <Botao
      variante="escritorio"
      disabled={dando || !podeDarPerfil(ator)}
      icone={dando && <LoaderCircle aria-hidden size={14} className="animate-spin" />}
      onClick={dar}
    >
      dar a {fichas.length}
    </Botao>
  )
}
