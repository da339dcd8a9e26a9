/*
 * Password field with a button that shows or hides what was typed. The text belongs to the parent
 * form; only the visibility is kept here, and it starts hidden.
 */
import { Eye, EyeOff } from 'lucide-react'
import { useState } from 'react'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { RotuloDoCampo } from './RotuloDoCampo'

interface Props {
  valor: string
  mudar: (senha: string) => void
  /** A senha ainda vai ser criada. */
  nova: boolean
}

export function CampoDaSenha({ valor, mudar, nova }: Props) {
  const [visivel, setVisivel] = useState(false)
  // The button sits over the right end of the field, and the field's pr-12 padding keeps the typed
  // text from running under it.
  return (
    <div className="relative">
      <RotuloDoCampo
        rotulo={nova ? 'Crie a sua senha' : 'Senha'}
        apoio={nova && 'Ao menos 8 caracteres, com letras e números.'}
      >
        <CampoTexto
          name="senha"
          type={visivel ? 'text' : 'password'}
          value={valor}
          aoMudar={mudar}
          autoComplete={nova ? 'new-password' : 'current-password'}
          autoCapitalize="none"
          spellCheck={false}
          className="pr-12"
        />
      </RotuloDoCampo>
      <BotaoIcone
        title={visivel ? 'Esconder a senha' : 'Mostrar a senha'}
        onClick={() => setVisivel(!visivel)}
        className="absolute right-0 bottom-0"
      >
        {visivel ? <EyeOff aria-hidden size={20} /> : <Eye aria-hidden size={20} />}
      </BotaoIcone>
    </div>
  )
}
