/*
 * Shows the terms signed so that a mission could leave, and lets them be revoked while it is still
 * planejada. The reduced crew and the emergency releases are drawn as separate sections but share
 * the same pair of buttons and the same Termo block. Revoking goes through a confirmation and then
 * through agir, whose busy key disables the matching button.
 */
import { useState } from 'react'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { acaoDeEscolta } from '../acaoDeEscolta'
import { ehPngDesenhado, termoDaGuarnicaoReduzida, termoDeLiberacao } from '../liberacoes'
import { textoDaLiberacao } from '../textosDaEscolta'
import type { Escolta, GuarnicaoReduzida } from '../tipos'
import { documentosPorExtenso } from '../vocabulario'
import { useAcoesDaMissao } from './useAcoesDaMissao'

/**
 * Limits the rows drawn, not the count in the heading: with 34 releases the heading says 34 and
 * the list stops at the first 30.
 */
const MAX_LIBERACOES = 30

/**
 * Leaves out porUid and resumo, which the block does not draw, so a release can be spread into it
 * as well as a reduced crew.
 */
type Assinado = Omit<GuarnicaoReduzida, 'porUid' | 'resumo'>

const Termo = ({ termo, justificativa, porNome, em, versaoDoTermo, assinaturaPng }: Assinado) => (
  <div className="flex flex-col gap-2 rounded-md border border-slate-200 bg-slate-50 px-3 py-2 text-sm text-slate-700">
    <p>{termo}</p>
    <p>
      <b>Justificativa:</b> {justificativa || '—'}
    </p>
    <p>
      Assinado por {porNome || '—'} em {dataHoraBrAs(em)}
      {versaoDoTermo && ` · termo ${versaoDoTermo}`}
    </p>
    {ehPngDesenhado(assinaturaPng) && (
      <img src={assinaturaPng} alt="Assinatura" className="max-h-24 self-start rounded bg-white" />
    )}
  </div>
)

interface Props {
  escolta: Escolta
  podeAgir: boolean
}

/** O que alguém do escritório assumiu para a missão sair. */
export function TermosAssinados({ escolta, podeAgir }: Props) {
  const { agir, ocupado } = useAcoesDaMissao()
  // One term is open at a time: 'guarnicao', the key of a release row, or '' for none. Opening
  // another replaces the value and so closes the first.
  const [aberto, setAberto] = useState('')
  const { id, codigo, liberacoes, guarnicaoReduzida: reduzida } = escolta
  // Once the mission leaves planejada the terms can still be read, but the revoke button is gone.
  const revogavel = podeAgir && escolta.status === 'planejada'

  // qual identifies the term to open and revogando the action in progress. They are separate
  // because two rows of one person open independently yet share one revocation.
  const botoes = (qual: string, revogando: string, aoRevogar: () => void) => (
    <div className="flex gap-2">
      <Botao
        variante="escritorio"
        aria-expanded={aberto === qual}
        onClick={() => setAberto(aberto === qual ? '' : qual)}
      >
        {aberto === qual ? 'Fechar termo' : 'Ver termo'}
      </Botao>
      {revogavel && (
        <Botao variante="escritorio" disabled={ocupado === revogando} onClick={aoRevogar}>
          Revogar
        </Botao>
      )}
    </div>
  )

  async function revogarGuarnicao() {
    const sim = await pedirConfirmacao({
      titulo: 'Revogar a guarnição reduzida?',
      mensagem: 'Revogar volta a exigir 4 por viatura para a missão sair.',
      confirmar: 'Revogar a autorização',
      cancelar: 'Manter',
    })
    if (!sim) return
    // This key must equal the one passed to botoes for this section, or the button stays enabled
    // while the request runs.
    await agir(
      'revogar-guarnicao',
      () =>
        acaoDeEscolta<typeof import('../servidor/revogarGuarnicaoReduzida.acao')>({
          acao: 'revogarGuarnicaoReduzida',
          escoltaId: id,
        }),
      'Guarnição reduzida revogada.',
    )
  }

  // Sends the person and not the documents, so the request does not say which of that person's
  // rows was clicked.
  async function revogarLiberacao(funcionarioId: string) {
    const sim = await pedirConfirmacao({
      titulo: 'Revogar a liberação?',
      mensagem: 'Revogar volta a travar a saída até o documento ser lançado na ficha.',
      confirmar: 'Revogar a liberação',
      cancelar: 'Manter',
    })
    if (!sim) return
    // The id in the key keeps other people's buttons enabled while this revocation runs; all the
    // rows of the same person are disabled together.
    await agir(
      `revogar-${funcionarioId}`,
      () =>
        acaoDeEscolta<typeof import('../servidor/revogarLiberacao.acao')>({
          acao: 'revogarLiberacao',
          escoltaId: id,
          funcionarioId,
        }),
      'Liberação revogada.',
    )
  }

  // In both sections the stored text of the term comes first, and the text is rebuilt from the
  // current builders just when none was stored. This keeps a signed wording on screen even if the
  // builders change later.
  return (
    <>
      {reduzida && (
        <section className="cartao flex flex-col gap-2 text-sm text-slate-700">
          <h3 className="text-base font-semibold text-slate-900">Guarnição reduzida</h3>
          <p>
            Autorizada por {reduzida.porNome} em {dataHoraBrAs(reduzida.em)}
          </p>
          <p>
            {reduzida.resumo || 'guarnição menor que 4 por viatura'} — menos que os 4 por viatura da escolta de carga ou
            valores (IN 340, art. 139, § 1º).
          </p>
          {botoes('guarnicao', 'revogar-guarnicao', () => void revogarGuarnicao())}
          {aberto === 'guarnicao' && (
            <Termo {...reduzida} termo={reduzida.termo || termoDaGuarnicaoReduzida(codigo, reduzida.resumo)} />
          )}
        </section>
      )}
      {liberacoes.length > 0 && (
        <section className="cartao flex flex-col gap-2 text-sm text-slate-700">
          <h3 className="text-base font-semibold text-slate-900">Liberações de emergência ({liberacoes.length})</h3>
          <ul className="divide-y divide-slate-200">
            {liberacoes.slice(0, MAX_LIBERACOES).map(liberacao => {
              const { funcionarioId, nome, chaves } = liberacao
              // The documents are part of the key because one person may have more than one
              // release: 'f7 cnv' and 'f7 curso' stay distinct, both for React and for the open
              // term.
              const qual = [funcionarioId, ...chaves].join(' ')
              return (
                <li key={qual} className="flex flex-col gap-2 py-2">
                  <p className="text-slate-900">
                    <b>{nome}</b>: {documentosPorExtenso(chaves)} não lançado
                  </p>
                  <p>{textoDaLiberacao(liberacao)}</p>
                  {botoes(qual, `revogar-${funcionarioId}`, () => void revogarLiberacao(funcionarioId))}
                  {aberto === qual && (
                    <Termo {...liberacao} termo={liberacao.termo || termoDeLiberacao(nome, chaves, codigo)} />
                  )}
                </li>
              )
            })}
          </ul>
        </section>
      )}
    </>
  )
}
