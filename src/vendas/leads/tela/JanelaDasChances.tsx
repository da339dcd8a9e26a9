/*
 * Edits the chance of closing for each open stage and stores the whole set in the commercial
 * settings. The fields are held as text while typing, checked when saving, and turned into numbers
 * only for the write. The window closes itself only after the write succeeds.
 */
import { useState } from 'react'
import { ETAPAS_ABERTAS, type EtapaAberta } from '@/cadastro/clientes/lead/tipos'
import { setItem } from '@/data/gravacao/itens'
import { soDigitos } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { type ConfigComercial, PROBABILIDADE_DA_ETAPA } from '../numeros'

interface Props {
  cfg: ConfigComercial | null
  aoFechar: () => void
}

export function JanelaDasChances({ cfg, aoFechar }: Props) {
  // The initial function runs only when the window mounts, so a later change in `cfg` does not
  // overwrite what is being typed.
  const [chances, setChances] = useState(() => {
    // Stored chances win over the defaults, and a stage without a stored one keeps its default. A
    // null `cfg` spreads nothing.
    const guardadas = { ...PROBABILIDADE_DA_ETAPA, ...cfg?.probabilidades }
    return Object.fromEntries(ETAPAS_ABERTAS.map(etapa => [etapa, String(guardadas[etapa])])) as Record<
      EtapaAberta,
      string
    >
  })
  const { gravar, gravando } = useGravacao()
  // The test is on the text, so an empty field is refused while "0" passes, being a filled string.
  // "100" passes and "101" does not.
  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    Object.fromEntries(
      ETAPAS_ABERTAS.map(etapa => [
        etapa,
        (!chances[etapa] || Number(chances[etapa]) > 100) && `A chance em ${etapa} vai de 0 a 100%.`,
      ]),
    ),
  )

  async function salvar() {
    // Stops before the write while any field has an error.
    if (cobrarErros()) return
    const gravou = await gravar(async () => {
      // Goes over the open stages, so every one of them is written, including those still at their
      // default.
      const probabilidades = Object.fromEntries(ETAPAS_ABERTAS.map(etapa => [etapa, Number(chances[etapa])]))
      await setItem('config', 'comercial', { probabilidades })
      return 'Chances gravadas. A previsão já conta com elas.'
    }, 'gravar as chances')
    // After a failed write the window stays open with the typed values.
    if (gravou) aoFechar()
  }

  return (
    <Janela
      open
      title="Chance de fechar em cada etapa"
      subtitulo="Vale para os leads que não têm uma chance própria."
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <GradeDoFormulario minimo="9rem">
        {ETAPAS_ABERTAS.map(etapa => (
          <CampoForm key={etapa} label={`${etapa} (%)`} error={erros[etapa]}>
            <CampoTexto
              inputMode="numeric"
              maxLength={3}
              value={chances[etapa]}
              aoMudar={pct => setChances(atuais => ({ ...atuais, [etapa]: soDigitos(pct) }))}
            />
          </CampoForm>
        ))}
      </GradeDoFormulario>
    </Janela>
  )
}
