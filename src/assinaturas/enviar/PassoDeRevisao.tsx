/*
 * Draws the last step of a sending: the message, the deadline and reminder fields, a read-only
 * summary, the list of what is still missing and the send button. The draft comes in as estado and
 * edits go out through mudar as partial changes, so no state is kept here. The summary lines are
 * built from the same draft by small text functions, which is why they follow each edit on the
 * next render. Sending stays blocked while problemas has an item or a sending is under way.
 */
import { quantidadeComNome } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { comPontos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { ROTULOS_DOS_CANAIS, ROTULOS_DOS_PAPEIS, tamanhoMaximoDaMensagem } from '../envelope/constantes'
import { descreverLembrete } from '../envelope/lembrete'
import { contaComoSignatario, nomeDe, ROTULOS_DO_MODO } from '../envelope/situacao'
import type { PessoaDoEnvio } from '../tipos'
import { CampoLembreteAutomatico, CampoPrazoEmDias } from './AssinaturaDaEmpresa'
import type { RascunhoDoEnvio } from './rascunho'

/**
 * Parts that don't apply reach comPontos as false, null or an empty string, so a new optional part
 * should follow the same pattern. The document type counts only in the assinatura mode, even if
 * the draft still holds one from before the mode was changed. A folder made only of spaces counts
 * as no folder.
 */
const resumoDoDocumento = ({ modo, tipoDocumento, pasta, etiquetas, modeloId }: RascunhoDoEnvio): string =>
  comPontos(
    ROTULOS_DO_MODO[modo],
    modo === 'assinatura' && tipoDocumento,
    pasta.trim() && `pasta ${pasta.trim()}`,
    etiquetas.length > 0 && quantidadeComNome(etiquetas.length, 'etiqueta', 'etiquetas'),
    modeloId && 'a partir de um modelo',
  )

/**
 * Pages are summed over the files: two files of 3 and 4 pages read as 2 files and 7 pages. With no
 * field placed, the line says where the signature goes instead of showing a zero. The journeys
 * look for this text word for word, as in "1 arquivo · 1 página · 3 campos posicionados".
 */
const resumoDosArquivos = ({ arquivos, campos }: RascunhoDoEnvio): string =>
  comPontos(
    quantidadeComNome(arquivos.length, 'arquivo', 'arquivos'),
    quantidadeComNome(
      somaDe(arquivos, ({ paginas }) => paginas),
      'página',
      'páginas',
    ),
    campos.length
      ? quantidadeComNome(campos.length, 'campo posicionado', 'campos posicionados')
      : 'sem campos posicionados (assinatura na página de registro)',
  )

/**
 * The draft can hold two kinds of reminder: the lembrete object and the older-style number
 * lembreteACadaDias. The object wins whenever it exists. With a 10-day deadline, no object and
 * lembreteACadaDias at 3, the parts are "Prazo: 10 dias" and "lembrete a cada 3 dias".
 */
export function resumoDoPrazo({ prazoDias, lembrete, lembreteACadaDias }: RascunhoDoEnvio): string {
  // An object with vezesPorDia at 0 still counts as a choice, so it gives "sem lembrete" even when
  // lembreteACadaDias is above zero.
  const aCada =
    !lembrete && lembreteACadaDias
      ? `lembrete a cada ${quantidadeComNome(lembreteACadaDias, 'dia', 'dias')}`
      : 'sem lembrete'
  // A deadline of zero or null is shown as a dash.
  return comPontos(
    `Prazo: ${prazoDias ? quantidadeComNome(prazoDias, 'dia', 'dias') : '—'}`,
    lembrete?.vezesPorDia ? `lembrete: ${descreverLembrete(lembrete).toLowerCase()}` : aCada,
  )
}

/** Como o link chega à pessoa e o que se lhe pede, numa linha. */
export function comoRecebe(pessoa: PessoaDoEnvio): string {
  const { canalDoLink, canais, fatores, anexoPedido, rubricarTodas } = pessoa
  const link = `Link ${ROTULOS_DOS_CANAIS[canalDoLink]}`
  // Whoever doesn't count as a signatory gets the link alone: no code, proofs or initials are
  // mentioned.
  if (!contaComoSignatario(pessoa)) return link
  // The proofs come out in the order written here, whatever their order in fatores. Several
  // channels are joined with "ou", since they are alternatives for the code. An anexo without a
  // description shows "(diga qual)", so the gap is visible before sending.
  return comPontos(
    link,
    canais.length ? `código por ${canais.map(canal => ROTULOS_DOS_CANAIS[canal]).join(' ou ')}` : 'sem canal de código',
    fatores.includes('cpf') && 'confirma o CPF',
    fatores.includes('selfie') && 'selfie',
    fatores.includes('documento') && 'foto do documento',
    fatores.includes('anexo') && `anexo: ${anexoPedido?.trim() || '(diga qual)'}`,
    rubricarTodas && 'rubrica todas as páginas',
  )
}

const papelNaRevisao = ({ usuarioId, setorNome, papel }: PessoaDoEnvio): string => {
  // Having a usuarioId is what marks someone as signing for the company; without one, the label
  // comes from papel. The sector is added only when its name is filled in.
  if (!usuarioId) return ROTULOS_DOS_PAPEIS[papel]
  return setorNome ? `Pela empresa — ${setorNome}` : 'Pela empresa'
}

interface Props {
  estado: RascunhoDoEnvio
  /**
   * Takes only the keys that change, so each field can report its own edit without rebuilding the
   * draft.
   */
  mudar: (mudanca: Partial<RascunhoDoEnvio>) => void
  problemas: readonly string[]
  enviando: boolean
  erroDoEnvio: string
  aoEnviar: () => void
}

/**
 * The reminder field needs an object, so a null lembrete is handed over as zero times for zero
 * days, without writing that into the draft. The day interval is passed as 0 once lembrete exists,
 * which keeps the field in line with resumoDoPrazo. Problem texts serve as list keys, so they have
 * to be distinct.
 */
export function PassoDeRevisao({ estado, mudar, problemas, enviando, erroDoEnvio, aoEnviar }: Props) {
  const { titulo, mensagem, prazoDias, lembrete, lembreteACadaDias, ordem, pessoas } = estado
  // Decides both the heading of the list and whether each person's number appears before the name.
  const emSequencia = ordem === 'sequencial'
  return (
    <div className="flex flex-col gap-5">
      <div className="grid gap-5 lg:grid-cols-2">
        <CampoForm label="Mensagem para quem vai assinar" hint={`(${mensagem.length}/${tamanhoMaximoDaMensagem})`}>
          <CaixaDeTexto
            rows={4}
            maxLength={tamanhoMaximoDaMensagem}
            placeholder="Ex.: Segue o aditivo combinado na reunião. Qualquer dúvida, fale com o RH."
            value={mensagem}
            aoMudar={nova => mudar({ mensagem: nova })}
          />
        </CampoForm>
        <div className="flex flex-col gap-4">
          <CampoPrazoEmDias dias={prazoDias} aoMudar={dias => mudar({ prazoDias: dias })} />
          <CampoLembreteAutomatico
            lembrete={lembrete ?? { vezesPorDia: 0, porDias: 0 }}
            aoMudar={novo => mudar({ lembrete: novo })}
            aCadaDias={lembrete ? 0 : lembreteACadaDias}
            aoTirar={() => mudar({ lembreteACadaDias: 0 })}
          />
        </div>
      </div>
      <section aria-label="Resumo do envio" className="grid gap-4 rounded-lg bg-slate-50 p-4 text-sm lg:grid-cols-2">
        <div>
          <h4 className="text-xs font-medium text-slate-600">Documento</h4>
          <p className="font-semibold text-slate-900">{titulo.trim() || 'sem título'}</p>
          <p>{resumoDoDocumento(estado)}</p>
          <p>{resumoDosArquivos(estado)}</p>
          <p>{resumoDoPrazo(estado)}</p>
        </div>
        <div>
          <h4 className="text-xs font-medium text-slate-600">
            {`Quem recebe · ${emSequencia ? 'um depois do outro' : 'todos ao mesmo tempo'}`}
          </h4>
          <ul className="flex flex-col gap-2">
            {pessoas.map(pessoa => (
              <li key={pessoa.id}>
                <p>
                  {emSequencia && `${pessoa.ordem}. `}
                  <b className="font-semibold text-slate-900">{nomeDe(pessoa)}</b> · {papelNaRevisao(pessoa)}
                </p>
                <p className="text-xs text-slate-600">{comoRecebe(pessoa)}</p>
              </li>
            ))}
          </ul>
        </div>
      </section>
      {problemas.length ? (
        <Aviso>
          <p className="font-medium">Antes de enviar, falta resolver:</p>
          <ul className="list-disc pl-5">
            {problemas.map(problema => (
              <li key={problema}>{problema}</li>
            ))}
          </ul>
        </Aviso>
      ) : (
        <Aviso gravidade="certo">
          Tudo certo para enviar. Cada pessoa recebe o próprio link e confirma a identidade com um código.
        </Aviso>
      )}
      {erroDoEnvio && (
        <Aviso gravidade="impede" papel="alert">
          {`Não foi enviado: ${erroDoEnvio}`}
        </Aviso>
      )}
      <Botao className="self-end max-sm:w-full" disabled={problemas.length > 0 || enviando} onClick={aoEnviar}>
        {enviando ? 'Enviando…' : 'Enviar para assinatura'}
      </Botao>
    </div>
  )
}
