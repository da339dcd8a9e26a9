/*
 * A one-field form that hands a typed name to its owner and empties itself only when the owner
 * accepts it. The owner decides what is valid or repeated; here the button just requires something
 * besides spaces.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'

interface Props {
  rotulo: string
  maximo: number
  podeGravar: boolean
  /** Como fica o que se digita. */
  escrever?: (texto: string) => string
  /** Falso deixa o nome no campo, para ser corrigido. */
  acrescentar: (nome: string) => boolean
  className: string
}

export function AcrescentarNome({ rotulo, maximo, podeGravar, escrever = t => t, acrescentar, className }: Props) {
  const [nome, setNome] = useState('')
  return (
    <form
      onSubmit={evento => {
        // Without this the browser would submit the form and reload the page.
        evento.preventDefault()
        // The name goes as typed, with any spaces around it, so trimming is up to acrescentar.
        if (acrescentar(nome)) setNome('')
      }}
      className={`flex gap-2 ${className}`}
    >
      <CampoTexto
        aria-label={rotulo}
        placeholder={rotulo}
        value={nome}
        maxLength={maximo}
        disabled={!podeGravar}
        aoMudar={texto => setNome(escrever(texto))}
      />
      <Botao type="submit" variante="secundario" icone={<Plus aria-hidden size={16} />} disabled={!nome.trim()}>
        Adicionar
      </Botao>
    </form>
  )
}
