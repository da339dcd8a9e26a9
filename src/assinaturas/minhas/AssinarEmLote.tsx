/*
 * Runs batch signing from the choice of documents to the result. A null `fase` shows the list that
 * was read, where documents are marked, viewed and confirmed; any other value shows the progress
 * instead. The batch id is made here and put in loteEmCurso before the server is asked to begin,
 * and it is read back when the screen mounts, so an interrupted batch can go on. It is forgotten
 * at the end, or when starting fails with an error that leaves no doubt.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useCallback, useEffect, useRef, useState } from 'react'
import { alternarNoConjunto } from '@/data/empresa/alternar'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { VisorDoDocumento } from '../campos/VisorDoDocumento'
import type { DocumentosDoLote, LinhaDoLote as Linha } from '../contratos'
import { AndamentoDoLote, type FaseDoLote } from './AndamentoDoLote'
import { ConfirmarLote, type PedidoDoLote } from './ConfirmarLote'
import { pedirAoLote } from './cliente'
import { LinhaDoLote } from './LinhaDoLote'
import { loteEmCurso } from './loteEmCurso'

/**
 * Null while the reading is under way. `em` is the moment the answer arrived; it goes down to the
 * rows as `agora`, so all of them measure their deadlines from the same instant.
 */
type Leitura = { veio: DocumentosDoLote; em: number } | { erro: string } | null

function useDocumentosDoLote() {
  const [leitura, setLeitura] = useState<Leitura>(null)
  // The empty dependency list keeps this function the same between renders. Otherwise the effect
  // below would read again after each change of state.
  const ler = useCallback(async () => {
    // Back to null shows the skeleton and takes Escolha off the screen, so marks made on the old
    // list do not survive a new reading.
    setLeitura(null)
    try {
      setLeitura({ veio: await pedirAoLote('listar', {}), em: Date.now() })
    } catch (erro) {
      // The failure becomes state instead of a rejection, which is why callers can drop the
      // promise with `void`.
      setLeitura({ erro: mensagemDeErro(erro, 'buscar os documentos') })
    }
  }, [])
  // Runs on mount even when a batch is being resumed; the list then waits behind the progress.
  useEffect(() => void ler(), [ler])
  return { leitura, ler }
}

interface PropsDaEscolha {
  veio: DocumentosDoLote
  agora: number
  aoConfirmar: (pedido: PedidoDoLote) => Promise<void>
}

function Escolha({ veio: { linhas, total, canal, destino }, agora, aoConfirmar }: PropsDaEscolha) {
  // Holds envelope ids. Each change puts a new Set in place, because React compares by reference
  // and would miss one altered in place.
  const [marcadas, setMarcadas] = useState<ReadonlySet<string>>(new Set())
  // Filled when the viewer reports that it opened. It feeds the tag in the row and does not decide
  // whether the batch can be confirmed.
  const [abertas, setAbertas] = useState<ReadonlySet<string>>(new Set())
  const [vista, setVista] = useState<Linha | null>(null)
  // Marks come from these same rows, so comparing sizes is enough. With 12 rows, 12 marks tick the
  // box and the next click clears them; with 11 the box is empty and a click marks all 12.
  const todas = marcadas.size === linhas.length
  return (
    <>
      {total > linhas.length && (
        <Aviso gravidade="info">
          {`São ${total} documentos. Aqui estão os ${linhas.length} de prazo mais curto; os outros vêm no lote seguinte.`}
        </Aviso>
      )}
      <Painel>
        <label className="flex cursor-pointer items-center gap-3 border-b border-slate-200 px-4 py-2.5 font-medium">
          <input
            type="checkbox"
            checked={todas}
            onChange={() => setMarcadas(new Set(todas ? [] : linhas.map(({ envelopeId }) => envelopeId)))}
            className="size-6 shrink-0 accent-emerald-700"
          />
          {`Marcar todos (${linhas.length})`}
        </label>
        <ListaLonga
          itens={linhas}
          idDe={({ envelopeId }) => envelopeId}
          className="divide-y divide-slate-200 border-b border-slate-200 last:border-b-0"
        >
          {linha => (
            <LinhaDoLote
              linha={linha}
              agora={agora}
              marcada={marcadas.has(linha.envelopeId)}
              aberta={abertas.has(linha.envelopeId)}
              aoMarcar={() => setMarcadas(alternarNoConjunto(marcadas, linha.envelopeId))}
              aoVer={() => setVista(linha)}
            />
          )}
        </ListaLonga>
      </Painel>
      {marcadas.size > 0 && (
        <ConfirmarLote
          marcadas={linhas.filter(({ envelopeId }) => marcadas.has(envelopeId))}
          canal={canal}
          destino={destino}
          aoConfirmar={aoConfirmar}
        />
      )}
      {vista && (
        <VisorDoDocumento
          revisaoDoLote
          arquivos={vista.documentos.map(({ id, nome, caminho }) => ({ chave: id, nome, caminho, rotulo: nome }))}
          aoAbrir={() => setAbertas(antes => new Set(antes).add(vista.envelopeId))}
          aoFechar={() => setVista(null)}
        />
      )}
    </>
  )
}

/** Sem resposta, não se sabe se o lote começou. */
const semResposta = (erro: unknown) => ['unavailable', 'deadline-exceeded'].includes(classeDoErro(erro))

export function AssinarEmLote({ aoVoltar }: { aoVoltar: () => void }) {
  const { leitura, ler } = useDocumentosDoLote()
  // The function form reads loteEmCurso on the first render alone. A stored id opens straight in
  // "gravando" with no progress yet, and AndamentoDoLote then asks the server where it stands.
  const [fase, setFase] = useState<FaseDoLote | null>(() => {
    const loteId = loteEmCurso.ler()
    return loteId ? { f: 'gravando', loteId, andamento: null } : null
  })

  /** O lote que se pediu sem resposta: pedido de novo com o mesmo id, o servidor continua-o se já o tinha começado. */
  const porSaber = useRef('')

  // Adds the loteId that ConfirmarLote leaves out and starts the batch. On success the new phase
  // replaces the whole choice; on failure the choice stays as it was.
  async function confirmar(pedido: PedidoDoLote) {
    // The id left by an unanswered request is used again; without one, a new id is made.
    const loteId = porSaber.current || novoId()
    // Stored before the request, so closing the screen during the wait still leaves an id to
    // resume.
    loteEmCurso.guardar(loteId)
    try {
      const andamento = await pedirAoLote('comecar', { ...pedido, loteId })
      porSaber.current = ''
      // The answer already brings the first progress, so AndamentoDoLote starts from it instead of
      // from null.
      setFase({ f: 'gravando', loteId, andamento })
    } catch (erro) {
      // With 'unavailable' the id is kept for the next attempt. With an error of another class it
      // is emptied, and the next attempt gets a new id.
      porSaber.current = semResposta(erro) ? loteId : ''
      // The stored id follows the ref: kept while in doubt, cleared otherwise.
      loteEmCurso.guardar(porSaber.current)
      // Thrown again so that ConfirmarLote, which awaits this promise, can show the message.
      throw erro
    }
  }

  // Serves both the button after the result and a batch the server does not find. The list is read
  // again because the one in memory dates from before the batch.
  function escolherDeNovo() {
    loteEmCurso.guardar('')
    setFase(null)
    void ler()
  }

  return (
    <div className="mx-auto flex w-full max-w-4xl flex-col gap-4">
      <TituloDaPagina
        titulo="Assinar em lote"
        subtitulo="Confira os documentos, marque os que vai assinar e confirme uma vez só."
        acoes={
          <Botao variante="secundario" onClick={aoVoltar}>
            Voltar à lista
          </Botao>
        }
      />
      {fase ? (
        <AndamentoDoLote
          fase={fase}
          aoAtualizar={andamento => setFase({ ...fase, andamento })}
          aoTerminar={andamento => {
            // Without this, the next opening of the screen would try to resume a batch that has
            // already ended.
            loteEmCurso.guardar('')
            setFase({ ...fase, f: 'resultado', andamento })
          }}
          aoNovoLote={escolherDeNovo}
        />
      ) : !leitura ? (
        <Esqueleto linhas={5} altura="h-14" />
      ) : 'erro' in leitura ? (
        <ErroComTentar mensagem={leitura.erro} aoTentar={ler} />
      ) : leitura.veio.linhas.length ? (
        <Escolha veio={leitura.veio} agora={leitura.em} aoConfirmar={confirmar} />
      ) : (
        <Vazio
          titulo="Nada para assinar em lote"
          dica="Documentos que pedem mais do que a assinatura abrem-se um a um, na lista."
        />
      )}
    </div>
  )
}
