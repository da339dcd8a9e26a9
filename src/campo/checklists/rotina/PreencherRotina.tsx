import { useState } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { lerModelo, type ModeloChecklist } from '../checklistMotor'
import { PreencherChecklist } from '../preencher/PreencherChecklist'

interface Props {
  modelo: ModeloChecklist
  aoConcluir: () => void
  aoSair: () => void
}

/** Um checklist da rotina, no lugar que o modelo diz. */
export function PreencherRotina({ modelo, aoConcluir, aoSair }: Props) {
  // Quem está a meio segue com os itens que viu, mesmo que alguém mude o modelo.
  const [lido] = useState(() => lerModelo(modelo))
  const { data: posto } = useDoc('postos', modelo.postoId)
  return (
    <PreencherChecklist
      modelo={lido}
      local={{
        postoId: modelo.postoId ?? null,
        postoNome: modelo.postoNome ?? null,
        clienteId: modelo.clienteId ?? posto?.clienteId ?? null,
        clienteNome: modelo.clienteNome ?? null,
      }}
      aoConcluir={aoConcluir}
      aoSair={aoSair}
    />
  )
}
