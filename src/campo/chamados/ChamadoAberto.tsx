/*
 * Shows one ticket in a drawer, for reading or for answering according to who is signed in. Those
 * who attend tickets edit a draft of the status and the answer, which is saved against the values
 * it started from; everyone else sees both as plain text. The row arrives from the ticket list
 * with the post and client names already resolved.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { useAuth } from '@/sessao/contexto'
import type { LinhaDoChamado } from './ChamadosPage'
import { MAXIMO_DO_TEXTO, STATUS_DO_CHAMADO } from './chamado'
import { atendeChamados } from './regrasDeGravacao'

export function ChamadoAberto({ chamado, aoFechar }: { chamado: LinhaDoChamado; aoFechar: () => void }) {
  // A ticket not yet answered gets an empty text, so the field and the later `trim()` have a
  // string to work on.
  const { id, titulo, descricao, status, resposta = '', posto, cliente, criadoEm } = chamado
  const { ator } = useAuth()
  // With no actor in the session this is false, and the drawer falls back to reading.
  const atende = !!ator && atendeChamados(ator)
  const { gravar, gravando } = useGravacao()
  // The draft is born from the ticket as it was on opening. The list mounts the drawer with the
  // ticket id as key, so another ticket starts a new draft instead of inheriting this one.
  const { form, mudar, salvo, alterado } = useRascunho(() => ({ status, resposta }))

  async function salvar() {
    const gravou = await gravar(async () => {
      // `salvo` goes along with the new values so the edit can be told apart from what was there.
      // The answer is trimmed here and not while typing, which would eat the space between words.
      await gravarEdicao('chamados', id, salvo, { ...form, resposta: form.resposta.trim() })
      return 'Chamado atualizado.'
    }, 'atualizar o chamado')
    // The drawer stays open when the write did not succeed, so the typed answer is not lost.
    if (gravou) aoFechar()
  }

  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      titulo={titulo}
      subtitulo={[posto, cliente].filter(Boolean).join(' · ')}
      alterada={alterado}
      principal={atende && { rotulo: 'Salvar', gravando, disabled: !alterado, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4 text-sm">
        <p className="break-words whitespace-pre-line text-slate-900">{descricao}</p>
        <p className="text-xs text-slate-600">
          {[
            `Aberto em ${dataHoraBr(criadoEm)}${chamado.abertoPorNome ? ` por ${chamado.abertoPorNome}` : ''}`,
            chamado.atendidoPorNome && `atendido por ${chamado.atendidoPorNome}`,
          ]
            .filter(Boolean)
            .join(' · ')}
        </p>
        {atende ? (
          <>
            <CampoForm label="Situação">
              <Selecao
                value={form.status}
                aoEscolher={status => mudar({ ...form, status })}
                opcoes={Object.keys(STATUS_DO_CHAMADO)}
              />
            </CampoForm>
            <CampoForm label="Resposta" hint="O cliente a lê no chamado.">
              <CaixaDeTexto
                rows={4}
                maxLength={MAXIMO_DO_TEXTO}
                value={form.resposta}
                aoMudar={resposta => mudar({ ...form, resposta })}
              />
            </CampoForm>
          </>
        ) : (
          <>
            <p className="font-medium text-slate-900">{status}</p>
            {resposta && <p className="break-words whitespace-pre-line text-slate-800">{resposta}</p>}
          </>
        )}
      </div>
    </Gaveta>
  )
}
