/*
 * Shows why the system is holding a record and how to get past it. If a release for this lock and
 * target is among those received, a green notice with its reason replaces the steps. Otherwise the
 * block is drawn with its steps and, for locks that allow it, a form where an administrator gives
 * a reason. The form saves the release but does not alter the list, so the panel turns green only
 * when the parent passes the new one.
 */
import { useState } from 'react'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { temPapel } from '@/sessao/permissoes/ator'
import {
  type LiberacaoDeTrava,
  liberarTrava,
  TRAVAS,
  ultimaLiberacao,
  validarMotivoDaLiberacao,
} from '../../gravacao/travas'
import { CampoForm } from '../formulario/CampoForm'
import { CaixaDeTexto } from '../formulario/CampoTexto'
import { Botao } from '../pagina/Botao'
import { Aviso } from './Aviso'
import { useToast } from './toasts'

interface PropsDaTrava {
  trava: string
  /** O registro que ela guarda (`alvoDaTrava`). */
  alvo: string
  porque: string
  /**
   * The text of each step is also its React key, so steps must differ from one another.
   */
  passos: readonly string[]
  liberacoes?: readonly LiberacaoDeTrava[]
}

function LiberarOCaso({ trava, alvo }: Pick<PropsDaTrava, 'trava' | 'alvo'>) {
  const notify = useToast()
  const { ator, profile } = useAuth()
  /** Nulo com o formulário fechado. */
  const [motivo, setMotivo] = useState<string | null>(null)
  // Disables the confirm button while a release is being saved, so a second click cannot send it
  // again.
  const [salvando, setSalvando] = useState(false)
  const oQueFaz = TRAVAS[trava]?.oQueALiberacaoFaz

  async function liberar(porque: string) {
    // A returned text is the refusal itself: it is shown, and nothing is sent.
    const recusa = validarMotivoDaLiberacao(porque)
    if (recusa) return notify(recusa, 'error')
    setSalvando(true)
    try {
      await liberarTrava({ trava, alvo, motivo: porque, porNome: profile?.nome })
      notify('Liberado. Fica no histórico, com o seu nome e o motivo.')
      // Closes the form only after success. When saving fails the typed reason stays in place,
      // ready for another try.
      setMotivo(null)
    } catch (erro) {
      notify(mensagemDeErro(erro, 'liberar a trava'), 'error')
    } finally {
      setSalvando(false)
    }
  }

  // These early returns follow all the hooks, which React needs to run in the same order whatever
  // the person's role.
  if (!ator || !temPapel(ator, 'Admin'))
    return (
      <p>
        Só o <b>administrador</b> do sistema pode liberar este caso: peça a ele que abra esta mesma tela e use “liberar
        este caso” (fica registrado, com o motivo).
      </p>
    )
  // Null means closed and an empty string means open with nothing typed, so this has to compare
  // with null; a truthiness test would keep the form from opening.
  if (motivo === null)
    return (
      <Botao variante="secundario" onClick={() => setMotivo('')}>
        Sou o administrador: liberar este caso
      </Botao>
    )
  return (
    <div className="flex flex-col gap-2">
      {oQueFaz && <p>Liberar {oQueFaz}</p>}
      <CampoForm label="Por que liberar este caso?" required>
        <CaixaDeTexto
          maxLength={500}
          placeholder="Ex.: autorizado pela diretoria em reunião de 17/11"
          value={motivo}
          aoMudar={setMotivo}
        />
      </CampoForm>
      <div className="flex flex-wrap gap-2">
        <Botao disabled={salvando} onClick={() => void liberar(motivo)}>
          Liberar este caso
        </Botao>
        <Botao variante="secundario" onClick={() => setMotivo(null)}>
          Voltar
        </Botao>
      </div>
    </div>
  )
}

/** O que o sistema segura, por quê, e os passos que resolvem. */
export function QuadroDaTrava({ trava, alvo, porque, passos, liberacoes = [] }: PropsDaTrava) {
  // A lock that is not in the table still blocks: its identifier serves as the title, and neither
  // the form nor the "cannot be released" note appears.
  const registro = TRAVAS[trava]
  const titulo = <b key="titulo">{registro?.titulo ?? trava}</b>
  // Both sentences below add their own full stop, so one at the end is removed first: "Folha
  // fechada." becomes "Folha fechada" and is shown with a single stop.
  const razao = porque.replace(/\.$/, '')
  const liberacao = ultimaLiberacao(liberacoes, trava, alvo)
  if (liberacao)
    return (
      <div data-trava={trava} data-alvo={alvo} data-liberada>
        <Aviso gravidade="certo">
          {titulo} — liberado pelo administrador{liberacao.porNome && ` (${liberacao.porNome})`}: “{liberacao.motivo}”.{' '}
          {razao}.
        </Aviso>
      </div>
    )
  return (
    <div data-trava={trava} data-alvo={alvo}>
      <Aviso gravidade="impede">
        <p>
          {titulo}: {razao}.
        </p>
        {passos.length > 0 && (
          <>
            <p className="mt-1.5">Para resolver:</p>
            <ol className="list-decimal pl-5">
              {passos.map(passo => (
                <li key={passo}>{passo}</li>
              ))}
            </ol>
          </>
        )}
        {registro?.liberavel && (
          <div className="mt-2">
            <LiberarOCaso trava={trava} alvo={alvo} />
          </div>
        )}
        {registro?.porqueNaoLibera && (
          <p className="mt-1.5 text-xs">Esta trava não se libera, nem pelo administrador: {registro.porqueNaoLibera}</p>
        )}
      </Aviso>
    </div>
  )
}
