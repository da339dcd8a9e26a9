/*
 * Asks for the name of a text field and whether it must be filled in, working on local copies
 * until the person saves. The same check guards the button and the Enter key, and the parent
 * receives only the tidied name.
 */
import { useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import type { CampoDeAssinatura } from '../tipos'

interface Props {
  campo: CampoDeAssinatura
  aoSalvar: (rotulo: string, obrigatorio: boolean) => void
  aoCancelar: () => void
}

const MAXIMO_DO_ROTULO = 60

export function RotuloDoCampoTexto({ campo, aoSalvar, aoCancelar }: Props) {
  const [rotulo, setRotulo] = useState(campo.rotulo ?? '')
  // Only an explicit false makes the field optional; a missing value counts as required.
  const [obrigatorio, setObrigatorio] = useState(campo.obrigatorio !== false)
  // Trimming comes before cutting, so leading blanks do not use up the 60 characters.
  const limpo = rotulo.trim().slice(0, MAXIMO_DO_ROTULO)
  // Measured after trimming: " A " has one character left and cannot be saved.
  const serve = limpo.length >= 2
  const salvar = () => {
    // Enter calls this directly, without passing through the disabled button, so the check is
    // needed here too.
    if (serve) aoSalvar(limpo, obrigatorio)
  }
  return (
    <Janela
      open
      title="O que a pessoa vai preencher?"
      aoFechar={aoCancelar}
      principal={{ rotulo: 'Salvar', disabled: !serve, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-3">
        <CampoForm label="Nome do campo">
          <CampoTexto
            autoFocus
            maxLength={MAXIMO_DO_ROTULO}
            placeholder="Ex.: Cargo, RG, Matrícula"
            value={rotulo}
            aoMudar={setRotulo}
            onKeyDown={evento => {
              if (evento.key !== 'Enter') return
              evento.preventDefault()
              salvar()
            }}
          />
        </CampoForm>
        <LinhaDeMarcar checked={obrigatorio} aoMudar={setObrigatorio}>
          Preenchimento obrigatório
        </LinhaDeMarcar>
      </div>
    </Janela>
  )
}
