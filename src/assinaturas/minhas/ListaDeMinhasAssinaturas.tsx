/*
 * Shows a person the documents waiting for an answer and those already answered. The main
 * component owns the reading and the clock: a counter serves as the reading's key, and both the
 * refresh button and the retry raise it. Its result goes either to a failure box, whose look
 * depends on the kind of error, or to Caixa, which splits the documents into cards, answered rows
 * and a count of incomplete ones. The offer to sign in batch appears there when enough pending
 * documents allow it.
 */
import { Check, RefreshCw, WifiOff } from 'lucide-react'
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { useLeitura } from '@/data/leituras/useLeitura'
import { juntarClasses } from '@/data/texto/basico'
import { estiloDoAviso } from '@/data/ui/avisos/Aviso'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import type { DocumentoRespondido } from '../contratos'
import { ROTULOS_DA_RESPOSTA } from '../envelope/situacao'
import { CartaoPendente } from './CartaoPendente'
import {
  andamentoDoRespondido,
  linkParaConferir,
  type MinhaCaixa,
  type ReacaoDaLista,
  reacaoAoErroDaLista,
} from './caixa'
import { buscarMinhasAssinaturas } from './cliente'
import { MINIMO_DO_LOTE } from './loteRegras'

const A_VISTA = 10

/**
 * The kind of error chooses the box. 'ainda-nao' is a calm card, the others use the warning
 * colours, and 'sem-rede' adds an icon. 'login' has no retry button, as reading again does not
 * sign anyone in.
 */
function CaixaDaFalha({ reacao: { tipo, texto }, aoTentar }: { reacao: ReacaoDaLista; aoTentar: () => void }) {
  // A "status" is announced when the screen reader is free, while an "alert" interrupts it; so the
  // calm case must not use "alert".
  const aindaNao = tipo === 'ainda-nao'
  return (
    <div
      role={aindaNao ? 'status' : 'alert'}
      className={aindaNao ? 'cartao' : juntarClasses(estiloDoAviso.caixa, estiloDoAviso.cor.atencao)}
    >
      <p className="flex min-w-0 flex-1 items-start gap-2">
        {tipo === 'sem-rede' && <WifiOff aria-hidden size={18} className="mt-0.5 shrink-0" />}
        {texto}
      </p>
      {tipo !== 'login' && (
        <Botao variante="secundario" className={juntarClasses(aindaNao && 'mt-3')} onClick={aoTentar}>
          Tentar de novo
        </Botao>
      )}
    </div>
  )
}

/**
 * The list spreads the document into the props, so the props object is the document and can be
 * passed whole to andamentoDoRespondido.
 */
const Respondido = (documento: DocumentoRespondido) => {
  const { titulo, resposta, respondeuEm, codigoVerificacao } = documento
  const { texto, feito } = andamentoDoRespondido(documento)
  // Without a usable verification code there is no link, and the row ends at the text.
  const conferir = linkParaConferir(codigoVerificacao)
  // An empty result leaves out the " em ..." part, so the answer's label stands by itself.
  const quando = dataHoraBr(respondeuEm)
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-1 py-2.5">
      <div className="min-w-0 flex-1 basis-56">
        <p className="font-medium break-words text-slate-900">{titulo}</p>
        <p className="text-sm text-slate-600">
          {ROTULOS_DA_RESPOSTA[resposta]}
          {quando && ` em ${quando}`}
        </p>
        <p className={juntarClasses('flex items-center gap-1 text-sm', feito ? 'text-emerald-800' : 'text-slate-600')}>
          {feito && <Check aria-hidden size={16} />}
          {texto}
        </p>
      </div>
      {conferir && <LinkDeRota to={conferir}>Conferir</LinkDeRota>}
    </li>
  )
}

function Respondidos({ documentos }: { documentos: readonly DocumentoRespondido[] }) {
  // Goes one way: once opened, the full list stays open until the component leaves the screen.
  const [todos, setTodos] = useState(false)
  // Comes after useState because React needs the same hooks at each render, with or without
  // documents.
  if (!documentos.length) return null
  return (
    <section>
      <h3 className="font-semibold text-slate-900">{`Já respondidos (${documentos.length})`}</h3>
      <ul className="mt-1 divide-y divide-slate-200">
        {(todos ? documentos : documentos.slice(0, A_VISTA)).map(documento => (
          <Respondido key={documento.envelopeId} {...documento} />
        ))}
      </ul>
      {!todos && documentos.length > A_VISTA && (
        <Botao variante="fantasma" onClick={() => setTodos(true)}>
          {`Ver todos (${documentos.length})`}
        </Botao>
      )}
    </section>
  )
}

interface PropsDaCaixa {
  caixa: MinhaCaixa
  agora: number
  aoAssinarEmLote?: (() => void) | undefined
}

/**
 * The blocks are decided one by one. The empty message looks at the two lists and not at
 * descartados, so it can appear together with the notice about incomplete documents.
 */
function Caixa({ caixa: { pendentes, respondidos, descartados }, agora, aoAssinarEmLote }: PropsDaCaixa) {
  // Counts the pending documents flagged noLote, not all of them. The offer needs this number to
  // reach MINIMO_DO_LOTE and also a function to call.
  const noLote = pendentes.filter(documento => documento.noLote).length
  return (
    <>
      {aoAssinarEmLote && noLote >= MINIMO_DO_LOTE && (
        <Cartao className="flex flex-wrap items-center justify-between gap-3">
          <p className="min-w-0 flex-1 basis-64">
            <strong>{noLote}</strong> documentos podem ser assinados de uma vez — um código e uma assinatura.
          </p>
          <Botao onClick={aoAssinarEmLote}>Assinar em lote</Botao>
        </Cartao>
      )}
      {pendentes.length > 0 && (
        <section className="flex flex-col gap-3">
          <h3 className="font-semibold text-slate-900">{`Para responder (${pendentes.length})`}</h3>
          <ListaLonga
            itens={pendentes}
            idDe={({ envelopeId }) => envelopeId}
            alturaDoItem={220}
            porBloco={12}
            className="flex flex-col gap-3 pb-3 last:pb-0"
          >
            {documento => <CartaoPendente documento={documento} agora={agora} />}
          </ListaLonga>
          <p className="text-sm text-slate-600">
            Ao tocar em "Assinar agora", abre a página da assinatura e chega um código no seu e-mail ou WhatsApp — é ele
            que confirma que foi você.
          </p>
        </section>
      )}
      <Respondidos documentos={respondidos} />
      {!pendentes.length && !respondidos.length && (
        <Vazio
          titulo="Nenhum documento para você"
          dica="Quando a empresa enviar um para assinar, dar ciência ou conferir, ele aparece aqui."
        />
      )}
      {descartados > 0 && (
        <p role="status" className="text-sm text-slate-600">
          {descartados === 1
            ? '1 documento veio incompleto e não aparece aqui.'
            : `${descartados} documentos vieram incompletos e não aparecem aqui.`}
          {' Se faltar algo, fale com o RH.'}
        </p>
      )}
    </>
  )
}

interface Props {
  /** Dentro de outra tela: sem título nem assinatura em lote. */
  compacto?: boolean
  /**
   * Without it the batch offer does not appear, however many documents would fit.
   */
  aoAssinarEmLote?: () => void
}

export function ListaDeMinhasAssinaturas({ compacto = false, aoAssinarEmLote }: Props) {
  // One clock for the whole list, handed down to each card for its deadline.
  const agora = useAgora()
  // The number has no meaning of its own; as text it is the key given to useLeitura, and a new key
  // asks for a new reading.
  const [vez, setVez] = useState(0)
  const buscar = () => setVez(vez + 1)
  // Assina-se noutra aba: quem volta a esta já não lê o documento que acabou de assinar.
  const { atual } = useLeitura(String(vez), buscarMinhasAssinaturas, { seguir: true })
  // Loading means that there is no answer yet. An error counts as an answer, so after a failure
  // the skeleton goes away and the button can be pressed again.
  const carregando = !atual
  // Made once and placed in one of two spots: alone at the top when compact, otherwise among the
  // title's actions.
  const atualizar = (
    <Botao
      variante="secundario"
      disabled={carregando}
      icone={<RefreshCw aria-hidden size={16} className={juntarClasses(carregando && 'animate-spin')} />}
      onClick={buscar}
    >
      Atualizar
    </Botao>
  )
  // Failure and content are tested separately, so neither hides the other if a reading carries
  // both. navigator.onLine is read at render time to help choose the kind of failure. In compact
  // mode the batch function is withheld even if the parent gave one.
  return (
    <div className={juntarClasses('mx-auto flex w-full flex-col gap-4', compacto ? 'max-w-xl' : 'max-w-3xl')}>
      {compacto ? (
        <div className="flex justify-end">{atualizar}</div>
      ) : (
        <TituloDaPagina
          titulo="Minhas assinaturas"
          subtitulo="Os documentos que a empresa enviou para você assinar, dar ciência ou conferir."
          acoes={atualizar}
        />
      )}
      {carregando && <Esqueleto linhas={3} altura="h-32" />}
      {atual?.erro && <CaixaDaFalha reacao={reacaoAoErroDaLista(atual.erro, navigator.onLine)} aoTentar={buscar} />}
      {atual?.valor && (
        <Caixa caixa={atual.valor} agora={agora} aoAssinarEmLote={compacto ? undefined : aoAssinarEmLote} />
      )}
    </div>
  )
}
