/*
 * Asks for the company code when the address has none. The typed text is the only state; the code
 * and whether it is acceptable are worked out from it on each render, and a good code goes to the
 * caller through aoContinuar.
 */
import { type FormEvent, useState } from 'react'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { ehIdDeAmbiente } from '@/sessao/ajustes'
import { codigoDaEmpresa } from './acesso'
import { MolduraDaEntrada } from './MolduraDaEntrada'
import { RotuloDoCampo } from './RotuloDoCampo'

export function TelaDoCodigoDaEmpresa({ aoContinuar }: { aoContinuar: (codigo: string) => void }) {
  const [texto, setTexto] = useState('')
  // The field keeps the text as typed, while the cleaned form is what gets checked and sent: "
  // Alfa " becomes "alfa".
  const codigo = codigoDaEmpresa(texto)
  const serve = ehIdDeAmbiente(codigo)
  function enviar(evento: FormEvent) {
    // Stops the browser from submitting the form itself and reloading the page.
    evento.preventDefault()
    if (serve) aoContinuar(codigo)
  }
  return (
    <MolduraDaEntrada
      titulo="Portal do Colaborador"
      apoio="Digite o código da sua empresa. Ele vem no link que o RH mandou."
    >
      <form onSubmit={enviar} className="flex flex-col gap-5">
        <RotuloDoCampo rotulo="Código da empresa">
          <CampoTexto
            name="empresa"
            value={texto}
            aoMudar={setTexto}
            autoCapitalize="none"
            autoCorrect="off"
            spellCheck={false}
          />
        </RotuloDoCampo>
        <Botao type="submit" disabled={!serve} className="min-h-12 text-base!">
          Continuar
        </Botao>
      </form>
    </MolduraDaEntrada>
  )
}
