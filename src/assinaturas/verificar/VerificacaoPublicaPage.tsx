/*
 * Looks up a document by the code in the address and shows its situation, its people, how it was
 * signed and a check for files. DocumentoDoCodigo chooses between the loading text, a failure with
 * a retry, the form for another code, the notice of a deleted document and the full view. The form
 * does not search by itself: it navigates to the address of the new code, and the key on
 * DocumentoDoCodigo makes the search start over from fresh state.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { BadgeCheck } from 'lucide-react'
import { type FormEvent, useEffect, useState } from 'react'
import { useNavigate, useParams } from 'react-router'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { BotaoPrincipal, Carregando } from '../assinar/pecas/botoes'
import { MolduraPublica } from '../assinar/pecas/MolduraPublica'
import { reacaoAoErro } from '../assinar/reacaoAoErro'
import type { Atende, ConferirDocumento, DocumentoConferido } from '../contratos'
import { AVISO_EM_EXCLUSAO, avisoDeEliminado } from '../envelope/guarda'
import { codigoNormalizado, codigoParaLer, linkDaVerificacao, ROTULOS_DA_RESPOSTA } from '../envelope/situacao'
import { ChipDaSituacao } from '../pecas/ChipDaSituacao'
import { CartaoComoFoiAssinado } from './CartaoComoFoiAssinado'
import { ConferirArquivo } from './ConferirArquivo'
import { limparNome } from './comoFoiAssinado'
import { LinhaRotulada } from './LinhaRotulada'

/**
 * Serves two requests: with the code alone it brings the document, and ConferirArquivo calls it
 * again with a hash to learn which file that is.
 */
const conferirDocumento = noServidor<Atende<ConferirDocumento>>('conferirDocumento')

const NAO_ACHEI =
  'Não há documento com este código. Confira letra por letra: ele está na última página do PDF, e não usa as letras I, L e O nem os números 0 e 1.'

/** Quem tem um documento assinado, ou só o código dele, confere aqui o que ele é. */
export function VerificacaoPublicaPage() {
  const { codigo = '' } = useParams()
  return (
    <MolduraPublica icone={<BadgeCheck size={22} />} empresa="Conferir um documento">
      <DocumentoDoCodigo key={codigo} codigo={codigo} />
    </MolduraPublica>
  )
}

/**
 * Counts on the key set by the page: documento and falha belong to one code, and without a remount
 * the old answer would remain under the new address.
 */
function DocumentoDoCodigo({ codigo }: { codigo: string }) {
  const normal = codigoNormalizado(codigo)
  // Undefined is a search without an answer yet, and null is a document not found. A code that
  // does not normalise starts at null, which shows the form without calling the server.
  const [documento, setDocumento] = useState<DocumentoConferido | null | undefined>(normal ? undefined : null)
  const [falha, setFalha] = useState('')
  // Derived, not stored. Clearing falha makes it true again while documento is still undefined,
  // and that change reruns the effect: this is all the retry button does.
  const procurando = !!normal && documento === undefined && !falha

  useEffect(() => {
    if (!procurando) return
    // Turned on by the cleanup, so an answer that arrives after the page has moved on changes
    // nothing.
    let saiu = false
    conferirDocumento({ codigo: normal }).then(
      resposta => saiu || setDocumento(resposta.documento),
      erro => saiu || setFalha(reacaoAoErro(erro, navigator.onLine).texto),
    )
    return () => {
      saiu = true
    }
  }, [procurando, normal])

  if (procurando) return <Carregando texto="Procurando o documento…" />
  if (falha)
    return (
      <Aviso
        gravidade="impede"
        papel="alert"
        className="text-base"
        acoes={
          <Botao variante="secundario" onClick={() => setFalha('')}>
            Tentar de novo
          </Botao>
        }
      >
        {falha}
      </Aviso>
    )
  // Malformed and unknown codes both end here, and past this line normal is known to hold a code.
  if (!documento || !normal) return <PedirCodigo errado={codigo} />
  // Has to come before Conferido: the server sends a deleted document with an empty title, empty
  // dates and no people.
  if (documento.eliminadoEm)
    return (
      <Aviso gravidade="info" className="text-base">
        {avisoDeEliminado(diaBr(documento.eliminadoEm))}
      </Aviso>
    )
  return <Conferido documento={documento} codigo={normal} />
}

function PedirCodigo({ errado }: { errado: string }) {
  const navegar = useNavigate()
  const [digitado, setDigitado] = useState(errado)
  // Arriving with a refused code shows the error at once, with that code still in the field to be
  // corrected. An address without a code opens a form with no error.
  const [recusado, setRecusado] = useState(!!errado)

  function abrir(evento: FormEvent) {
    evento.preventDefault()
    const codigo = codigoNormalizado(digitado)
    // Both sides are compared after normalising, so the refused code typed in another form does
    // not count as new. Searching for it again would find the same absence, so the error is shown
    // instead.
    if (codigo && codigo !== codigoNormalizado(errado)) void navegar(linkDaVerificacao(codigo))
    else setRecusado(true)
  }
  return (
    <Cartao>
      <form onSubmit={abrir} className="flex flex-col gap-4">
        <CampoForm label="Código de verificação" error={recusado && NAO_ACHEI}>
          <CampoTexto
            value={digitado}
            aoMudar={setDigitado}
            placeholder="ABCD-EFGH-JKMN-PQRS"
            autoComplete="off"
            spellCheck={false}
          />
        </CampoForm>
        <BotaoPrincipal tipo="submit">Conferir</BotaoPrincipal>
      </form>
    </Cartao>
  )
}

/**
 * codigo arrives normalised: it is formatted only for reading, and goes unformatted to the file
 * check.
 */
function Conferido({ documento, codigo }: { documento: DocumentoConferido; codigo: string }) {
  // Text written by others passes through limparNome before it is shown, the title with room for
  // 200 characters and the names with the default 80.
  const { titulo, empresa, situacao, criadoEm, concluidoEm, pessoas, lacre, digital, naLixeira } = documento
  return (
    <>
      <h1 className="text-xl font-bold break-words">{limparNome(titulo, 200)}</h1>
      {naLixeira && <Aviso className="text-base">{AVISO_EM_EXCLUSAO}</Aviso>}
      <Cartao>
        <dl>
          <LinhaRotulada rotulo="Situação">
            <ChipDaSituacao situacao={situacao} />
          </LinhaRotulada>
          <LinhaRotulada rotulo="Enviado por">{limparNome(empresa)}</LinhaRotulada>
          <LinhaRotulada rotulo="Enviado em">{dataHoraBrAs(criadoEm)}</LinhaRotulada>
          {concluidoEm && <LinhaRotulada rotulo="Concluído em">{dataHoraBrAs(concluidoEm)}</LinhaRotulada>}
          <LinhaRotulada rotulo="Código">{codigoParaLer(codigo)}</LinhaRotulada>
        </dl>
      </Cartao>
      <Cartao>
        <h2 className="font-semibold">Pessoas</h2>
        <ul>
          {pessoas.map(({ nome, pelaEmpresa, resposta, respondeuEm }, i) => (
            <li
              key={i}
              className="flex flex-wrap items-baseline justify-between gap-x-4 border-b border-slate-200 py-2 last:border-b-0"
            >
              <span className="min-w-0 font-medium break-words">
                {limparNome(nome)}
                {pelaEmpresa && <span className="font-normal text-slate-600"> (pela empresa)</span>}
              </span>
              <span className="text-slate-700">
                {resposta ? `${ROTULOS_DA_RESPOSTA[resposta]} em ${dataHoraBrAs(respondeuEm)}` : 'Ainda não respondeu'}
              </span>
            </li>
          ))}
        </ul>
      </Cartao>
      <CartaoComoFoiAssinado
        lacre={lacre}
        situacao={situacao}
        digital={digital}
        respostas={pessoas.map(({ resposta }) => resposta)}
      />
      <ConferirArquivo codigo={codigo} chamar={conferirDocumento} />
    </>
  )
}
