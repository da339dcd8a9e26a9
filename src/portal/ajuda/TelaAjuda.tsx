/*
 * Draws the portal's help page: the ways to reach the company first, then a searchable list of
 * common questions. The search text is the page's own state and narrows PERGUNTAS_COMUNS as it
 * changes. The set of request types open to this person, read through `useTiposAbertos`, decides
 * which buttons appear, so that a button does not lead to a request the person cannot make.
 * Navigation, and the id of the question to show unfolded, come from the portal context.
 */
import { ChevronDown, Mail, Phone } from 'lucide-react'
import { useState } from 'react'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { VazioDoPortal } from '../moldura/blocos/estados'
import { BotaoDoPortal, GrupoDeLinhas, SecaoDoPortal } from '../moldura/blocos/kit'
import { CampoDeBusca, LinhaDaLista } from '../moldura/blocos/listas'
import { usePortal } from '../moldura/contexto'
import { usePortalMeu } from '../moldura/usePortalMeu'
import { useTiposAbertos } from '../pedidos/useTiposAbertos'
import { PERGUNTAS_COMUNS, type PerguntaComum } from './perguntasComuns'

/**
 * Marks a path that opens a new request. Its length is also what cuts the type out of the path:
 * 'pedir/duvida?assunto=documento&sobre=Atestado' loses the prefix, then all from the question
 * mark on, and leaves 'duvida' to look up.
 */
const PEDIR = 'pedir/'
/**
 * Exempt from the open-types test: its button shows even while the set is still null, because
 * someone who lost the phone must be able to block the portal at once.
 */
const SEMPRE = 'pedir/perda_do_celular'

/** O botão de uma resposta só aparece quando o pedido que ele abre está aberto à pessoa. */
const levaAAlgumLugar = (caminho: string, abertos: ReadonlySet<string> | null): boolean =>
  !caminho.startsWith(PEDIR) || caminho === SEMPRE || !!abertos?.has(caminho.slice(PEDIR.length).split('?')[0]!)

/**
 * `comDuvida` says whether the person may send a question to HR. It governs both the button and
 * the fallback sentence, so the text does not invite anyone to write when there is no button to do
 * it with.
 */
function FalarComAEmpresa({ comDuvida }: { comDuvida: boolean }) {
  const { ir } = usePortal()
  const contato = usePortalMeu('resumo').dados?.contato
  // While the summary has no data, or the company gave no contact, the empty object leaves all
  // four fields undefined and the fallback sentence is shown.
  const { telefone, telefoneUrgente, email, setor } = contato ?? {}
  // `setor` does not count: a department name alone gives nothing to tap, so it appears only
  // beside a phone number or an e-mail.
  const temContato = !!(telefone || telefoneUrgente || email)
  return (
    <SecaoDoPortal titulo="Falar com a empresa">
      {temContato ? (
        <>
          <p className="text-slate-600">{setor}</p>
          <GrupoDeLinhas>
            {telefone && <LinhaDaLista icone={<Phone />} titulo="Ligar" apoio={telefone} href={`tel:${telefone}`} />}
            {telefoneUrgente && (
              <LinhaDaLista
                icone={<Phone />}
                titulo="Se for urgente"
                apoio={telefoneUrgente}
                href={`tel:${telefoneUrgente}`}
              />
            )}
            {email && <LinhaDaLista icone={<Mail />} titulo="E-mail" apoio={email} href={`mailto:${email}`} />}
          </GrupoDeLinhas>
        </>
      ) : (
        <p>
          {comDuvida
            ? 'Escreva para o RH (Departamento Pessoal). A resposta fica registrada aqui.'
            : 'Passe no RH (Departamento Pessoal) da sua empresa.'}
        </p>
      )}
      {comDuvida && (
        <BotaoDoPortal className="self-start" aoClicar={() => ir('pedir/duvida')}>
          Escrever para o RH
        </BotaoDoPortal>
      )}
    </SecaoDoPortal>
  )
}

/**
 * Folds and unfolds with the browser's own `details` element, so no state is kept here. The button
 * at the foot needs both a `para` in the data and a path that `levaAAlgumLugar` accepts.
 */
function Pergunta({ pergunta: { id, pergunta, resposta, passos, para } }: { pergunta: PerguntaComum }) {
  // `aberta` is the id held by the portal context: when it is 'senha', say, the page comes up with
  // that question already unfolded.
  const { id: aberta, ir } = usePortal()
  const abertos = useTiposAbertos()
  // React rewrites the `open` attribute when the comparison changes, not on each render, so a
  // question the reader unfolded by hand stays that way while the page redraws.
  return (
    <details open={id === aberta} className="group px-4">
      <summary className="flex min-h-[3.75rem] cursor-pointer list-none items-center gap-3 py-2.5 text-slate-900 [&::-webkit-details-marker]:hidden">
        <span className="min-w-0 flex-1 font-medium">{pergunta}</span>
        <ChevronDown
          aria-hidden
          size={20}
          className="shrink-0 text-slate-400 transition-transform group-open:rotate-180"
        />
      </summary>
      <div className="flex flex-col items-start gap-3 pb-4">
        <p>{resposta}</p>
        {passos && (
          <ol className="list-decimal pl-5">
            {passos.map(passo => (
              <li key={passo}>{passo}</li>
            ))}
          </ol>
        )}
        {para && levaAAlgumLugar(para.caminho, abertos) && (
          <BotaoDoPortal tipo="segundo" aoClicar={() => ir(para.caminho)}>
            {para.rotulo}
          </BotaoDoPortal>
        )}
      </div>
    </details>
  )
}

export function TelaAjuda() {
  const [busca, setBusca] = useState('')
  // Until the set is known, `comDuvida` falls to false and the request buttons stay hidden, rather
  // than showing and then vanishing.
  const abertos = useTiposAbertos()
  // The question is the main text to match, with the keywords and the answer as extra. 'holerite'
  // thus finds the payslip question, though that word stands in its `palavras` alone. The `passos`
  // are not searched: a term worth finding must also be in one of the other three.
  const achadas = buscarEOrdenar(PERGUNTAS_COMUNS, busca, ({ pergunta }) => pergunta, {
    // With the search box empty, the list keeps the order in which PERGUNTAS_COMUNS was written.
    extraDe: ({ palavras, resposta }) => `${palavras} ${resposta}`,
    manterOrdemSemBusca: true,
  })
  return (
    <>
      <CabecalhoDaTela titulo="Ajuda" voltarPara="" />
      <FalarComAEmpresa comDuvida={abertos?.has('duvida') ?? false} />
      <SecaoDoPortal titulo="Perguntas comuns">
        <CampoDeBusca valor={busca} mudar={setBusca} rotulo="Buscar uma pergunta" />
        {achadas.length ? (
          <div className="divide-y divide-slate-200 rounded-xl border border-slate-200 bg-white shadow-xs">
            {achadas.map(pergunta => (
              <Pergunta key={pergunta.id} pergunta={pergunta} />
            ))}
          </div>
        ) : (
          <VazioDoPortal titulo="Não achei essa pergunta" texto="Tente outra palavra." />
        )}
      </SecaoDoPortal>
    </>
  )
}
