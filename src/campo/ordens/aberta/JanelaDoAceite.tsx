/*
 * Collects the client's acceptance of a finished service and moves the order to 'concluida'. There
 * are two ways through: signing on the pad, which stores the image first and then registers the
 * acceptance, or giving a reason for having no signature. Both end in `registrar`, which builds
 * the record and closes the window only on success. If the signature was stored but registering
 * failed, it is kept so that the person can try again without signing.
 */
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { agoraEmISO } from '@/data/calendario/fuso'
import { enviarFotosPendentes } from '@/data/fotos/filaDeFotos'
import { juntarClasses } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { AutorDaOrdem, MovimentoDaOrdem } from '../gravarOrdem'
import { type AceiteDaOrdem, MINIMO_DO_MOTIVO, type OrdemServico } from '../ordemDeServico'
import { guardarAssinatura } from './arquivosDaOrdem'

const NOTAS = [1, 2, 3, 4, 5]

/**
 * A null grade means the client gave none; pressing the chosen star again returns to it.
 */
function Estrelas({ nota, mudar }: { nota: number | null; mudar: (nota: number | null) => void }) {
  return (
    <fieldset>
      <legend className="mb-1 text-sm font-medium text-slate-700">Nota que o cliente dá ao serviço</legend>
      <div role="radiogroup" aria-label="Avaliação do cliente" className="flex gap-1">
        {NOTAS.map(uma => {
          // A grade of 3 lights stars 1, 2 and 3, but only the third counts as checked for screen
          // readers.
          const acesa = nota !== null && uma <= nota
          return (
            // biome-ignore lint/a11y/useSemanticElements: apertar a estrela escolhida tira a nota, o que um rádio não faz.
            <button
              key={uma}
              type="button"
              role="radio"
              aria-checked={nota === uma}
              aria-label={`${uma} de 5`}
              onClick={() => mudar(nota === uma ? null : uma)}
              className={juntarClasses(
                'grid size-11 place-items-center rounded-md text-3xl leading-none',
                acesa ? 'text-amber-600' : 'text-slate-500 hover:text-slate-700',
              )}
            >
              {acesa ? '★' : '☆'}
            </button>
          )
        })}
      </div>
    </fieldset>
  )
}

interface Props {
  ordem: OrdemServico
  autor: AutorDaOrdem
  /**
   * The move's own time is left out of what this window passes; the acceptance carries a separate
   * `em`.
   */
  mover: (movimento: Omit<MovimentoDaOrdem, 'em'>) => Promise<string | null>
  aoFechar: () => void
}

export function JanelaDoAceite({ ordem, autor, mover, aoFechar }: Props) {
  const { id, numero, contato } = ordem
  const { gravar, gravando } = useGravacao()
  const [nome, setNome] = useState(contato?.nome ?? '')
  const [cargo, setCargo] = useState(contato?.cargo ?? '')
  const [documento, setDocumento] = useState('')
  const [nota, setNota] = useState<number | null>(null)
  const [observacao, setObservacao] = useState('')
  // While true, the pad replaces the whole window. The fields live in this component's state, so
  // they survive the switch.
  const [assinando, setAssinando] = useState(false)
  // O cliente não volta para assinar de novo porque o sinal caiu.
  const [assinaturaUrl, setAssinaturaUrl] = useState<string | null>(null)
  // A name made only of spaces counts as missing and blocks both signing and going on without a
  // signature.
  const semNome = !nome.trim()

  // `como` holds what differs between the two ways: the signature's address, or null with a
  // reason. It arrives as an argument because a state value set just before the call would not yet
  // be visible here.
  async function registrar(como: Pick<AceiteDaOrdem, 'assinaturaUrl' | 'semAssinaturaPorque'>) {
    const aceite: AceiteDaOrdem = {
      nome: nome.trim(),
      documento: documento.trim(),
      cargo: cargo.trim(),
      observacao: observacao.trim(),
      nota,
      em: agoraEmISO(),
      colhidoPor: autor,
      ...como,
    }
    // On failure the window stays open with everything typed still in place.
    if (!(await gravar(() => mover({ para: 'concluida', aceite }), 'registrar o aceite'))) return
    // Sending the pending photos is not awaited, so the window closes without waiting for the
    // upload.
    void enviarFotosPendentes()
    aoFechar()
  }

  // The address travels through `guardada`, outside the callback, because the result of `gravar`
  // is used only to tell whether the save worked.
  async function comAssinatura(imagem: string) {
    setAssinando(false)
    let guardada = ''
    const guardou = await gravar(async () => {
      guardada = await guardarAssinatura(id, imagem)
      return ''
    }, 'enviar a assinatura')
    // With no stored image there is nothing to register; the person returns to the form, where
    // signing is offered again.
    if (!guardou) return
    // Kept before registering: if the next step fails, the footer swaps 'Assinar com o dedo' for
    // 'Registrar aceite', which reuses this address.
    setAssinaturaUrl(guardada)
    await registrar({ assinaturaUrl: guardada })
  }

  async function semAssinatura() {
    const motivo = await pedirTexto({
      titulo: 'Por que sem assinatura?',
      mensagem: 'Fica registrado no aceite e no papel da ordem.',
      rotulo: 'Motivo',
      confirmar: 'Registrar aceite',
      minimo: MINIMO_DO_MOTIVO,
    })
    // Null means the question was dismissed, so nothing is registered and the form stays as it
    // was.
    if (motivo !== null) await registrar({ assinaturaUrl: null, semAssinaturaPorque: motivo.trim() })
  }

  // Comes after all the hooks, so switching between pad and form does not change their order.
  if (assinando)
    return (
      <AssinaturaPad
        variante="escritorio"
        titulo={`Aceite do serviço ${numero}`}
        subtitulo={`${nome.trim()}. Declaro que o serviço foi executado e conferido.`}
        confirmarLabel="Confirmar aceite"
        aoConfirmar={comAssinatura}
        aoCancelar={() => setAssinando(false)}
      />
    )
  return (
    <Janela
      open
      title="Aceite do cliente"
      subtitulo={numero}
      salvando={gravando}
      aoFechar={aoFechar}
      footer={
        <>
          <BotaoCancelar disabled={gravando} />
          <Botao variante="secundario" disabled={semNome || gravando} onClick={semAssinatura}>
            Cliente não pode assinar agora
          </Botao>
          {assinaturaUrl ? (
            <Botao disabled={gravando} onClick={() => registrar({ assinaturaUrl })}>
              Registrar aceite
            </Botao>
          ) : (
            <Botao disabled={semNome || gravando} onClick={() => setAssinando(true)}>
              Assinar com o dedo
            </Botao>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <p className="text-sm text-slate-700">
          Entregue o aparelho ao cliente: ele confere, dá a nota e assina com o dedo.
        </p>
        <GradeDoFormulario>
          <CampoForm label="Quem recebeu o serviço" required>
            <CampoTexto
              maxLength={120}
              value={nome}
              aoMudar={outro => {
                // Any edit to the name, even a corrected letter, drops the stored signature; role
                // and document don't. This is why 'Registrar aceite' needs no name check: it
                // appears only while the name is the one that was signed.
                setNome(outro)
                // Quem assinou foi outra pessoa.
                setAssinaturaUrl(null)
              }}
            />
          </CampoForm>
          <CampoForm label="Cargo">
            <CampoTexto maxLength={120} value={cargo} aoMudar={setCargo} />
          </CampoForm>
          <CampoForm label="CPF ou RG de quem recebeu (opcional)">
            <CampoTexto maxLength={30} value={documento} aoMudar={setDocumento} />
          </CampoForm>
        </GradeDoFormulario>
        {assinaturaUrl && <p className="text-sm text-slate-700">{nome.trim()} já assinou: falta registrar o aceite.</p>}
        <Estrelas nota={nota} mudar={setNota} />
        <CampoForm label="Observação do cliente">
          <CaixaDeTexto maxLength={2000} value={observacao} aoMudar={setObservacao} />
        </CampoForm>
      </div>
    </Janela>
  )
}
