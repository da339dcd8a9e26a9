/*
 * Renders the reason box used when a started night is changed, plus the notice saying whether that
 * night is running or over. The text lives in the parent: each keystroke goes out through aoMudar
 * and comes back as valor, and the shared justification rule is run again on it.
 */
import { juntarClasses } from '@/data/texto/basico'
import { justificativaValida } from '@/data/texto/justificativa'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import type { MomentoDaNoite } from '../tipos'

interface PropsDoMotivo {
  rotulo: string
  exemplo: string
  valor: string
  aoMudar: (texto: string) => void
}

/** Por que se mexe numa noite que já começou: fica no relatório, com o nome de quem escreveu. */
export function CampoDoMotivo({ rotulo, exemplo, valor, aoMudar }: PropsDoMotivo) {
  // Recomputed on each render, so hint and border follow the typing. An empty box gets the hint
  // but no amber border, since nothing wrong was typed yet.
  const serve = justificativaValida(valor)
  return (
    <CampoForm
      label={rotulo}
      required
      hint={
        serve
          ? '✓ Vai para o relatório da noite, com o seu nome e a hora.'
          : 'Escreva uma frase que explique, e não só uma palavra.'
      }
    >
      <CaixaDeTexto
        rows={3}
        maxLength={300}
        placeholder={exemplo}
        value={valor}
        aoMudar={aoMudar}
        className={juntarClasses(!!valor && !serve && 'border-amber-400')}
      />
    </CampoForm>
  )
}

/**
 * Only 'depois' gives the "already over" title; an omitted momento reads as a night that has
 * begun.
 */
export const FaixaDaNoite = ({ momento, children }: { momento?: MomentoDaNoite; children: string }) => (
  <Aviso>
    <p className="font-medium">{momento === 'depois' ? 'Esta noite já acabou' : 'A noite já começou'}</p>
    <p>{children}</p>
  </Aviso>
)
