/*
 * Collects a signed responsibility term before an exception is granted: releasing one crew member
 * whose documents are not yet entered, or authorising a reduced crew. Both windows keep their own
 * form and draw the shared Termo block, which reports edits back as partial changes. On the main
 * action the window looks for gaps in the form, refuses on the first one, and otherwise sends the
 * form with the mission id.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { PenLine } from 'lucide-react'
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { justificativaValida } from '@/data/texto/justificativa'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Botao } from '@/data/ui/pagina/Botao'
import { acaoDeEscolta } from '../acaoDeEscolta'
import {
  faltasDaGuarnicaoReduzida,
  faltasDaLiberacao,
  resumoDaGuarnicao,
  termoDaGuarnicaoReduzida,
  termoDeLiberacao,
} from '../liberacoes'
import type { ChaveDaLiberacao, Escolta, TripulanteDaEscolta } from '../tipos'
import { ROTULOS_DOS_DOCUMENTOS } from '../vocabulario'

/**
 * Both windows spread this whole object into the action payload, so a field renamed here also
 * changes what the server receives.
 */
interface Assinado {
  justificativa: string
  assinaturaPng: string
  assumo: boolean
}

/**
 * One object is the starting state of both windows; it stays blank because changes are spread into
 * a new object, never written into it.
 */
const EM_BRANCO: Assinado = { justificativa: '', assinaturaPng: '', assumo: false }

interface PropsDoTermo {
  termo: string
  form: Assinado
  mudar: (mudanca: Partial<Assinado>) => void
}

/**
 * The text, signature and tick belong to the parent window; only whether the pad is open is kept
 * here, so closing the pad loses nothing already filled in.
 */
function Termo({ termo, form, mudar }: PropsDoTermo) {
  const [assinando, setAssinando] = useState(false)
  return (
    <>
      <CampoForm label="Justificativa" required hint="Quem pediu, e o que aconteceu.">
        <CaixaDeTexto
          rows={3}
          maxLength={1000}
          value={form.justificativa}
          aoMudar={justificativa => mudar({ justificativa })}
        />
      </CampoForm>
      <blockquote className="rounded-md border border-slate-200 bg-slate-50 px-3 py-2 text-sm">{termo}</blockquote>
      <LinhaDeMarcar checked={form.assumo} aoMudar={assumo => mudar({ assumo })}>
        Li o termo e assumo a responsabilidade
      </LinhaDeMarcar>
      <GrupoForm label="Assinatura" required>
        {form.assinaturaPng && (
          <img
            src={form.assinaturaPng}
            alt="Sua assinatura"
            className="mb-2 max-h-24 rounded-md border border-slate-200"
          />
        )}
        <Botao variante="secundario" icone={<PenLine aria-hidden size={16} />} onClick={() => setAssinando(true)}>
          {form.assinaturaPng ? 'Assinar de novo' : 'Assinar'}
        </Botao>
      </GrupoForm>
      {assinando && (
        <AssinaturaPad
          variante="escritorio"
          titulo="Sua assinatura"
          confirmarLabel="Usar esta assinatura"
          aoConfirmar={assinaturaPng => {
            // Cancelling the pad skips this call, so an earlier signature stays in place until a
            // new one is confirmed.
            mudar({ assinaturaPng })
            setAssinando(false)
          }}
          aoCancelar={() => setAssinando(false)}
        />
      )}
    </>
  )
}

interface PropsDaLiberacao {
  escolta: Escolta
  tripulante: TripulanteDaEscolta
  /** Os documentos que ninguém lançou na ficha. */
  liberaveis: readonly ChaveDaLiberacao[]
  aoFechar: () => void
}

export function JanelaDaLiberacao({ escolta, tripulante, liberaveis, aoFechar }: PropsDaLiberacao) {
  // Starts with all releasable documents ticked. A toggle refilters liberaveis, so the list's
  // order is kept: from [cnv, curso], unticking cnv leaves [curso], and ticking it again gives
  // [cnv, curso]. The prop is read as initial state, so a later change to it does not retick
  // boxes.
  const [chaves, setChaves] = useState<readonly ChaveDaLiberacao[]>(liberaveis)
  const [form, setForm] = useState(EM_BRANCO)
  const { funcionarioId, nome } = tripulante

  async function liberar() {
    // Takes the first gap, so one thing is reported at a time; with no gaps, [0] is undefined. It
    // comes before the request, and chaves is checked too because all the boxes can be unticked.
    recusarSe(faltasDaLiberacao({ ...form, chaves, justificativaBasta: justificativaValida(form.justificativa) })[0])
    await acaoDeEscolta<typeof import('../servidor/liberar.acao')>({
      acao: 'liberar',
      escoltaId: escolta.id,
      funcionarioId,
      chaves: [...chaves],
      ...form,
    })
    return `${nome} está liberado em emergência.`
  }

  return (
    <JanelaDeAcao
      title="Liberação de emergência"
      subtitulo={nome}
      principal={{ rotulo: 'Liberar', oQueSeFazia: 'liberar', fazer: liberar }}
      aoFechar={aoFechar}
    >
      <GrupoForm label="Documento que ainda não está lançado" required>
        {liberaveis.map(chave => (
          <LinhaDeMarcar
            key={chave}
            checked={chaves.includes(chave)}
            aoMudar={marcada =>
              setChaves(liberaveis.filter(outra => (outra === chave ? marcada : chaves.includes(outra))))
            }
          >
            {ROTULOS_DOS_DOCUMENTOS[chave]}
          </LinhaDeMarcar>
        ))}
      </GrupoForm>
      <Termo
        termo={termoDeLiberacao(nome, chaves, escolta.codigo)}
        form={form}
        mudar={mudanca => setForm(antes => ({ ...antes, ...mudanca }))}
      />
    </JanelaDeAcao>
  )
}

export function JanelaDaGuarnicaoReduzida({ escolta, aoFechar }: { escolta: Escolta; aoFechar: () => void }) {
  const [form, setForm] = useState(EM_BRANCO)
  // The same summary goes under the title and into the term, so the text being signed agrees with
  // what the window shows.
  const resumo = resumoDaGuarnicao(escolta)

  async function autorizar() {
    recusarSe(faltasDaGuarnicaoReduzida({ ...form, justificativaBasta: justificativaValida(form.justificativa) })[0])
    await acaoDeEscolta<typeof import('../servidor/autorizarGuarnicaoReduzida.acao')>({
      acao: 'autorizarGuarnicaoReduzida',
      escoltaId: escolta.id,
      ...form,
    })
    return 'Guarnição reduzida autorizada.'
  }

  return (
    <JanelaDeAcao
      title="Autorizar guarnição reduzida"
      subtitulo={resumo}
      principal={{ rotulo: 'Autorizar', oQueSeFazia: 'autorizar a guarnição reduzida', fazer: autorizar }}
      aoFechar={aoFechar}
    >
      <Termo
        termo={termoDaGuarnicaoReduzida(escolta.codigo, resumo)}
        form={form}
        mudar={mudanca => setForm(antes => ({ ...antes, ...mudanca }))}
      />
    </JanelaDeAcao>
  )
}
