/*
 * Draws one person of a document: name, role, contacts, progress, reply, problems and the buttons
 * for acting on them. A chain of flags, each narrower than the one before, decides what is shown:
 * falta, then comLink, then deFora. A button needs both the right state and its handler, and the
 * parent withholds the handler from users who may not act. Any running action disables all the
 * buttons.
 */
import { Link2, Replace, Scale } from 'lucide-react'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { ROTULOS_DOS_PAPEIS } from '../../envelope/constantes'
import { assinaPelaEmpresa, contaComoSignatario, jaRespondeu, nomeDe } from '../../envelope/situacao'
import type { Signatario } from '../../tipos'
import { EtapaDoProgresso } from './EtapaDoProgresso'
import { diasComRessalva, etapasDaPessoa } from './progresso'
import type { LinkNovo } from './useAcoesDoDocumento'

interface Props {
  pessoa: Signatario
  /**
   * Only affects the "espera a vez" badge, shown when the person still has to answer but it is not
   * yet their turn.
   */
  naVez: boolean
  emCurso: boolean
  /** Os documentos dela não se apagam, por um processo. */
  guardada: boolean
  /**
   * May belong to another person. Each row compares signatarioId with its own id, so the link
   * appears under the right one.
   */
  linkNovo: LinkNovo | null
  /**
   * Key of the action in progress, empty when idle. Any key disables the buttons, but only
   * "trocar:" plus this person's id turns the link button into "Gerando…".
   */
  ocupado: string
  /** Ausente para quem não pode. */
  aoGerarLink?: () => void
  /**
   * Needs deFora as well as the handler, so passing it does not by itself make the button appear.
   */
  aoTrocar?: () => void
  /**
   * This and aoDesligarGuarda are drawn independently, so the parent chooses which to pass.
   * Neither button is offered for someone who signs for the company.
   */
  aoGuardar?: () => void
  aoDesligarGuarda?: () => void
}

/**
 * Absent values are dropped before joining: with a cargo and an email but no phone, the result has
 * just those two and one separator. With none of the three it is empty, and the paragraph is not
 * drawn.
 */
function contatosDe({ email, celular, cargo }: Signatario): string {
  return [cargo, email, celular && mascaraDeTelefone(celular)].filter(Boolean).join(' · ')
}

export function PessoaDoDocumento({
  pessoa,
  naVez,
  emCurso,
  guardada,
  linkNovo,
  ocupado,
  aoGerarLink,
  aoTrocar,
  aoGuardar,
  aoDesligarGuarda,
}: Props) {
  const { id, papel, funcionarioId, digital, motivo, erroNoEnvio, semAcesso, resposta } = pessoa
  const participa = contaComoSignatario(pessoa)
  // Still has to answer: the document is in progress, the person counts as a signer and has not
  // responded. Sending failures and lost access are shown only in this case, since they no longer
  // hold anything up after an answer.
  const falta = emCurso && participa && !jaRespondeu(pessoa)
  // Whoever signs for the company is excluded, so the new link button is not offered for them.
  const comLink = falta && !assinaPelaEmpresa(pessoa)
  // Also excludes people with a funcionarioId or with digital set. For example, an employee who
  // has not answered can get a new link but not "Trocar a pessoa".
  const deFora = comLink && !funcionarioId && !digital
  // Shown inside the reply block, which requires a resposta, so marked days do not appear before
  // the person has answered.
  const ressalvas = diasComRessalva(pessoa)
  return (
    <li className="flex flex-col gap-2 py-3 text-sm">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
        <span className="min-w-0 font-medium break-words text-slate-900">{nomeDe(pessoa)}</span>
        <span className="text-xs text-slate-600">
          {assinaPelaEmpresa(pessoa) ? 'Pela empresa' : ROTULOS_DOS_PAPEIS[papel]}
        </span>
        {falta && !naVez && <Selo>espera a vez</Selo>}
        {guardada && <Selo tom="atencao">guardada por processo</Selo>}
      </div>
      {contatosDe(pessoa) && <p className="text-xs break-words text-slate-600">{contatosDe(pessoa)}</p>}
      {participa && (
        <ul className="flex flex-wrap gap-x-5 gap-y-1.5">
          {etapasDaPessoa(pessoa).map(etapa => (
            <EtapaDoProgresso key={etapa.rotulo} {...etapa} />
          ))}
        </ul>
      )}
      {resposta && (motivo || ressalvas) && (
        <p className="rounded-md bg-slate-50 px-2.5 py-2 break-words text-slate-700">
          {motivo && `“${motivo}”`}
          {ressalvas && <span className="block text-xs text-slate-600">Dias marcados: {ressalvas}</span>}
        </p>
      )}
      {falta && erroNoEnvio && <Aviso gravidade="impede">O link não saiu: {erroNoEnvio}</Aviso>}
      {falta && semAcesso && (
        <Aviso gravidade="impede">
          O documento espera por {nomeDe(pessoa)}, que já não entra no sistema. Cancele-o e envie outro, com quem assina
          agora pela empresa.
        </Aviso>
      )}
      {linkNovo?.signatarioId === id && (
        <CampoForm
          label={
            linkNovo.copiado ? 'Link novo, já copiado:' : 'O navegador não deixou copiar sozinho. Selecione e copie:'
          }
        >
          <CampoTexto readOnly value={linkNovo.link} onFocus={({ target }) => target.select()} />
        </CampoForm>
      )}
      <div className="flex flex-wrap gap-2 empty:hidden">
        {comLink && aoGerarLink && (
          <Botao
            variante="escritorio"
            icone={<Link2 aria-hidden size={14} />}
            disabled={!!ocupado}
            onClick={aoGerarLink}
          >
            {ocupado === `trocar:${id}` ? 'Gerando…' : 'Link novo'}
          </Botao>
        )}
        {deFora && aoTrocar && (
          <Botao
            variante="escritorio"
            icone={<Replace aria-hidden size={14} />}
            disabled={!!ocupado}
            onClick={aoTrocar}
          >
            Trocar a pessoa
          </Botao>
        )}
        {!assinaPelaEmpresa(pessoa) &&
          [
            { rotulo: 'Guardar tudo da pessoa', fazer: aoGuardar },
            { rotulo: 'Desligar a guarda da pessoa', fazer: aoDesligarGuarda },
          ].map(
            ({ rotulo, fazer }) =>
              fazer && (
                <Botao
                  key={rotulo}
                  variante="escritorio"
                  icone={<Scale aria-hidden size={14} />}
                  disabled={!!ocupado}
                  onClick={fazer}
                >
                  {rotulo}
                </Botao>
              ),
          )}
      </div>
    </li>
  )
}
