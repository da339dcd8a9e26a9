/*
 * Shows the target margin for contracts and, to a user whom `lancaDespesas` accepts, a small form
 * to change it. The stored value comes from the parameters, while `digitado` holds an edit in
 * progress, with null meaning nothing typed. Submitting passes that edit through `gravar`, which
 * wraps `salvar`, and a successful save drops the edit so the field shows the stored value again.
 */
import { useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { percentualEmTexto } from '@/data/texto/numeros'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { lancaDespesas } from '../../direitos'
import { ALVO_PADRAO_PCT } from '../margemPorContrato'

/** Abaixo dele, a saúde dos contratos diz que um contrato está apertado. */
export function AlvoDaMargem() {
  const { ator } = useAuth()
  const { config, carregadoDoBanco, salvar } = useParametrosDP()
  const { gravar, gravando } = useGravacao()
  const [digitado, setDigitado] = useState<number | null>(null)
  // Stays below the hooks, which must run in the same order on every render. Without it the
  // default would appear as the stored target until the read ends.
  if (!carregadoDoBanco) return null
  const guardado = config.margemAlvoPct ?? ALVO_PADRAO_PCT
  if (!ator || !lancaDespesas(ator))
    return <p className="text-sm text-slate-600">Margem alvo dos contratos: {percentualEmTexto(guardado)}</p>

  async function gravarAlvo(margemAlvoPct: number) {
    const gravou = await gravar(async () => {
      await salvar({ margemAlvoPct })
      return `Margem alvo: ${percentualEmTexto(margemAlvoPct)}.`
    }, 'salvar a margem alvo')
    // A failed save keeps what was typed, so the user can try again.
    if (gravou) setDigitado(null)
  }
  return (
    <form
      className="flex flex-wrap items-center gap-2 text-sm text-slate-600"
      onSubmit={evento => {
        evento.preventDefault()
        // The keyboard can submit the form while the button is absent, so null is ruled out here
        // too.
        if (digitado !== null) void gravarAlvo(digitado)
      }}
    >
      <label htmlFor="alvo-da-margem">Margem alvo dos contratos</label>
      <div className="w-28">
        <CampoPercentual id="alvo-da-margem" value={digitado ?? guardado} aoMudar={setDigitado} />
      </div>
      {digitado !== null && digitado !== guardado && (
        <Botao type="submit" variante="escritorio" disabled={gravando}>
          Salvar
        </Botao>
      )}
    </form>
  )
}
