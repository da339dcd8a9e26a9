/*
 * Takes the six-digit code, has the server check it and calls aoPassar when it is accepted. A
 * refusal is kept in falha; if the code had already been used, it also carries a wait in seconds,
 * which a button starts. The countdown lives in faltam, blocks sending while it runs and clears
 * the failure when it reaches zero.
 */
import { type FormEvent, useEffect, useState } from 'react'
import { soDigitos } from '@/data/texto/basico'
import { Dito } from '@/data/ui/avisos/Dito'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { Girando } from '../Girando'
import { conferirOCodigo } from './chamadas'
import { esperaDoCodigoRepetido } from './esperaDoCodigoRepetido'
import { doisFatores } from './textos'

interface Falha {
  mensagem: string
  repetido: { segundos: number } | null
}

export function FormularioDoCodigo({ aoPassar }: { aoPassar: () => void }) {
  const [codigo, setCodigo] = useState('')
  const [enviando, setEnviando] = useState(false)
  const [falha, setFalha] = useState<Falha | null>(null)
  /** Os segundos que faltam; zero, depois de a espera acabar. */
  const [faltam, setFaltam] = useState<number | null>(null)

  useEffect(() => {
    // Null means no wait was started and zero means one has just ended, so only zero clears the
    // failure. A wait of 3 goes 3, 2, 1, 0, with one timer per render.
    if (faltam === 0) setFalha(null)
    if (!faltam) return
    const relogio = setTimeout(() => setFaltam(faltam - 1), 1_000)
    return () => clearTimeout(relogio)
  }, [faltam])

  // Spaces do not count: "123 456" fills the seven characters allowed and still has six digits.
  const pronto = !enviando && !faltam && soDigitos(codigo).length === 6
  async function enviar(evento: FormEvent) {
    evento.preventDefault()
    if (!pronto) return
    setEnviando(true)
    try {
      await conferirOCodigo({ codigo })
      aoPassar()
    } catch (erro) {
      setFalha({ mensagem: mensagemDeErro(erro, 'conferir o código'), repetido: esperaDoCodigoRepetido(erro) })
      setCodigo('')
      // Released only on failure. After success the button stays disabled while the parent moves
      // on, so the same code is not sent twice.
      setEnviando(false)
    }
  }

  const repetido = falha?.repetido
  return (
    <form onSubmit={enviar} className="flex flex-col gap-3">
      <CampoForm label={doisFatores.rotuloCodigo} error={repetido ? doisFatores.codigoJaUsado : falha?.mensagem}>
        <CampoTexto
          autoFocus
          inputMode="numeric"
          autoComplete="one-time-code"
          maxLength={7}
          className="font-mono text-lg tracking-widest"
          value={codigo}
          aoMudar={texto => {
            setCodigo(texto.replace(/[^\d ]/g, ''))
            // Typing removes the notice that the wait is over, but leaves a running countdown
            // alone.
            if (faltam === 0) setFaltam(null)
          }}
        />
      </CampoForm>
      <Botao type="submit" disabled={!pronto} icone={enviando && <Girando />}>
        {doisFatores.confirmar}
      </Botao>
      {repetido && <p>{falha.mensagem}</p>}
      {repetido && !faltam && (
        <Botao variante="secundario" onClick={() => setFaltam(repetido.segundos)}>
          {doisFatores.esperarProximo}
        </Botao>
      )}
      {faltam !== null && <Dito>{faltam ? doisFatores.esperandoProximo(faltam) : doisFatores.proximoPronto}</Dito>}
    </form>
  )
}
