/*
 * Holds two separate forms for the office number: the reserve phone and the pace of the invites.
 * Each keeps what is typed in local state, checks it through useErrosDoFormulario and sends it
 * with chamarAcaoDoConector inside gravar, whose gravando disables the fields meanwhile. The pace
 * is stored in milliseconds but typed in seconds, so doRitmo converts on the way in and salvar on
 * the way out. Its bounds come from limitesDoRitmo, not from numbers written here.
 */
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { celularValido } from '../../conversas/telefone'
import type { EstadoDoConector, RitmoDosConvites } from '../tipos'
import { limitesDoRitmo, normalizarRitmo } from '../waQrMotor/ritmo'
import { tirarReserva } from './acoesDoPainel'
import { chamarAcaoDoConector } from './chamarAcaoDoConector'

export function NumeroReserva({ estado }: { estado: EstadoDoConector }) {
  const [telefone, setTelefone] = useState('')
  const { gravar, gravando } = useGravacao()
  // A valid phone makes the entry false, which stands for no error; otherwise the message itself
  // is the value.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    telefone: !celularValido(telefone) && 'Digite um celular, com o código de área.',
  }))
  async function definir() {
    // Stops before any call is made when the form has errors.
    if (cobrarErros()) return
    const fazer = async () => {
      await chamarAcaoDoConector('definirReserva', { telefone })
      return 'Número reserva gravado.'
    }
    // The field is emptied only when gravar reports success, so a failed attempt leaves the number
    // there to be tried again.
    if (await gravar(fazer, 'gravar')) setTelefone('')
  }
  // Undefined while there is no reserve, and then the remove button disappears and the label asks
  // for a phone instead of offering an exchange.
  const final = estado.reserva?.final
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao
        apoio="Entra como administrador em cada grupo novo: se o número do escritório for bloqueado, os grupos não se perdem."
        acoes={
          final && (
            <Botao
              variante="secundario"
              disabled={gravando}
              onClick={() => gravar(() => tirarReserva(estado), 'tirar o número reserva')}
            >
              Tirar
            </Botao>
          )
        }
      >
        Número reserva
      </CabecalhoDoCartao>
      <fieldset disabled={gravando} className="flex min-w-0 flex-wrap items-start gap-3">
        <CampoForm
          label={final ? `Trocar o de final ${final}` : 'Celular'}
          error={erros.telefone}
          className="w-full max-w-xs"
        >
          <CampoTexto type="tel" value={telefone} aoMudar={setTelefone} placeholder="(21) 99999-9999" />
        </CampoForm>
        <Botao className="sm:mt-6" disabled={gravando} onClick={definir}>
          Gravar
        </Botao>
      </fieldset>
    </SecaoDaPagina>
  )
}

/**
 * Rounds to whole seconds, because the fields take digits only: 1,500 ms is shown as '2', and
 * saving the form then sends 2,000.
 */
const emSegundos = (ms: number) => String(Math.round(ms / 1_000))
const doRitmo = ({ intervaloMinMs, intervaloMaxMs, tetoPorHora }: RitmoDosConvites) => ({
  menor: emSegundos(intervaloMinMs),
  maior: emSegundos(intervaloMaxMs),
  porHora: String(tetoPorHora),
})

/**
 * Takes the typed text, not numbers, and returns false for each field that passes. The limits are
 * converted to seconds first, so the comparison and the message use the same unit the person
 * types.
 */
export function errosDoRitmo({ menor, maior, porHora }: ReturnType<typeof doRitmo>) {
  const { intervaloMinMs, intervaloMaxMs, tetoPorHoraMax } = limitesDoRitmo
  const minimo = intervaloMinMs / 1_000
  const maximo = intervaloMaxMs / 1_000
  // Both ends are included. An empty text becomes 0 in Number, so a blank porHora fails its lower
  // bound of 1.
  const entre = (valor: string, de: number, ate: number) => Number(valor) >= de && Number(valor) <= ate
  // The lower bound of maior is the typed menor, not the general minimum: with menor '40' and
  // maior '30', 30 >= 40 is false and the message lands on maior.
  return {
    menor: !entre(menor, minimo, maximo) && `A menor pausa vai de ${minimo} a ${maximo} segundos.`,
    maior:
      !entre(maior, Number(menor), maximo) && `A maior pausa não pode ser menor que a outra, nem passar de ${maximo}.`,
    porHora: !entre(porHora, 1, tetoPorHoraMax) && `Por hora, de 1 a ${tetoPorHoraMax} convites.`,
  }
}

export function RitmoDaFila({ ritmo }: { ritmo: EstadoDoConector['ritmo'] }) {
  // Recomputed from the prop on each render, while digitado takes it only as its first value. A
  // new stored pace reaches the fields because the parent changes this component's key.
  const guardado = doRitmo(normalizarRitmo(ritmo))
  const [digitado, setDigitado] = useState(guardado)
  const { gravar, gravando } = useGravacao()
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoRitmo(digitado))
  // Comparing as text works because both objects have the same keys in the same order, which the
  // spread in campo preserves. Typing the stored value back disables the button again; '05'
  // against '5' still counts as a change.
  const mudou = JSON.stringify(digitado) !== JSON.stringify(guardado)
  async function salvar() {
    if (cobrarErros()) return
    await gravar(async () => {
      await chamarAcaoDoConector('ritmo', {
        intervaloMinMs: Number(digitado.menor) * 1_000,
        intervaloMaxMs: Number(digitado.maior) * 1_000,
        tetoPorHora: Number(digitado.porHora),
      })
      return 'Ritmo gravado.'
    }, 'gravar o ritmo')
  }
  const campo = (nome: keyof typeof digitado) => ({
    inputMode: 'numeric' as const,
    value: digitado[nome],
    // Removes whatever is not a digit as it is typed, so signs and separators never reach Number:
    // '1,5' becomes '15', not one and a half.
    aoMudar: (valor: string) => setDigitado({ ...digitado, [nome]: valor.replace(/\D/g, '') }),
  })
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao apoio="Convites demais, ou depressa demais, são o que faz o WhatsApp bloquear o número.">
        Ritmo dos convites
      </CabecalhoDoCartao>
      <fieldset disabled={gravando} className="flex min-w-0 flex-col gap-4">
        <GradeDoFormulario minimo="11rem">
          <CampoForm label="Menor pausa (segundos)" error={erros.menor}>
            <CampoTexto {...campo('menor')} />
          </CampoForm>
          <CampoForm label="Maior pausa (segundos)" error={erros.maior}>
            <CampoTexto {...campo('maior')} />
          </CampoForm>
          <CampoForm label="Convites por hora" error={erros.porHora}>
            <CampoTexto {...campo('porHora')} />
          </CampoForm>
        </GradeDoFormulario>
        <Botao className="self-start" disabled={gravando || !mudou} onClick={salvar}>
          Gravar o ritmo
        </Botao>
      </fieldset>
    </SecaoDaPagina>
  )
}
