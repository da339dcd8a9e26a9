/*
 * Runs the signing screen: documents with their fields on top, then the proofs, the digital
 * signature, the answer and the send button. The draft and the vista belong to the parent and are
 * changed through functions of their previous value; this component keeps only the navigation,
 * meaning opened documents, current and visited fields and the open sheet. A guide computed from
 * that state drives the fixed button, which leads from field to field and finally to the answer
 * panel. Sending goes through useEnvioDaResposta, which returns what is still lacking or the error
 * to show.
 */
import { ArrowDown, PenLine } from 'lucide-react'
import { useMemo, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { PassoDigital } from '../certificado/PassoDigital'
import type { VistaDeQuemAssina, VistaDoLink } from '../contratos'
import { ehDigital } from '../envelope/metodos'
import type { CampoDeAssinatura, RespostaDoSignatario } from '../tipos'
import type { LinkDeQuemAssina } from './arquivosDoLink'
import { DocumentosParaLer } from './DocumentosParaLer'
import { type Folha, FolhaAberta } from './FolhaAberta'
import { guiaDoPreenchimento } from './guiaDoPreenchimento'
import { PainelDaResposta } from './PainelDaResposta'
import { PASSOS } from './passos'
import { BotaoPrincipal } from './pecas/botoes'
import { PassosDoAndamento } from './pecas/PassosDoAndamento'
import type { PedirNoLink } from './pedirNoLink'
import { ehDaPessoa, estaPreenchido, type Preenchimento } from './preenchimento'
import { PassoDasProvas } from './provas/PassoDasProvas'
import type { RascunhoDaResposta } from './rascunhoDaResposta'
import type { ReacaoAoErro } from './reacaoAoErro'
import { SuaAssinatura } from './SuaAssinatura'
import type { RespostaPronta } from './sessaoGuardada'
import { useDocumentosDoLink } from './useDocumentosDoLink'
import { preenchimentoDe, useEnvioDaResposta } from './useEnvioDaResposta'
import { useEstaAVista } from './useEstaAVista'
import { useFolhasQueNaoApareceram } from './useFolhasQueNaoApareceram'
import { vistoDigitado } from './visto'

/**
 * Readonly<Record> over all the answers makes the compiler demand a label when a new one is added.
 * Before an answer is chosen, the button uses the label of "concordo".
 */
const CONCLUIR: Readonly<Record<RespostaDoSignatario, string>> = {
  assinou: 'Assinar o documento',
  ciente: 'Confirmar que estou ciente',
  concordo: 'Enviar a minha resposta',
  'concordo-com-ressalvas': 'Enviar a minha resposta',
  'nao-concordo': 'Enviar a minha resposta',
  recusou: 'Recusar o documento',
}

interface Props {
  link: LinkDeQuemAssina
  abrir: VistaDoLink
  vista: VistaDeQuemAssina
  rascunho: RascunhoDaResposta
  /**
   * Receives the previous draft so that changes made close together build on each other; only the
   * returned keys are replaced.
   */
  aoMudar: (mudanca: (antes: RascunhoDaResposta) => Partial<RascunhoDaResposta>) => void
  aoMudarVista: (mudanca: (antes: VistaDeQuemAssina) => Partial<VistaDeQuemAssina>) => void
  pedir: PedirNoLink
  aoResponder: (pronto: RespostaPronta) => void
  aoSair: (reacao: ReacaoAoErro) => void
  aoVencer: () => void
}

/** Os lugares da pessoa, na ordem em que se leem. */
function lugaresDaPessoa({ envelope, eu }: VistaDeQuemAssina): CampoDeAssinatura[] {
  // Turns each document id into its position in the envelope, since a field knows only the id.
  const ordem = new Map(envelope.documentos.map(({ id }, i) => [id, i]))
  // Order is document, page, top, then left: page 3 of the first document comes before page 1 of
  // the second, and on one page y = 0.2 precedes y = 0.5. Fields of documents outside the envelope
  // are filtered out first, which the assertions in the sort rely on. The filter also yields a new
  // array, so sorting leaves eu.campos untouched.
  return eu.campos
    .filter(campo => ehDaPessoa(campo) && ordem.has(campo.documentoId))
    .sort(
      (a, b) => ordem.get(a.documentoId)! - ordem.get(b.documentoId)! || a.pagina - b.pagina || a.y - b.y || a.x - b.x,
    )
}

/**
 * Does nothing when no element matches, for instance while the page of that field is not yet
 * drawn.
 */
const irPara = (seletor: string, behavior: ScrollBehavior = 'smooth') =>
  document.querySelector(seletor)?.scrollIntoView({ behavior, block: 'center' })

/** O documento inteiro, os lugares de quem assina e, por baixo, a resposta. */
export function TelaDeAssinar(props: Props) {
  const { link, abrir, vista, aoMudar, aoMudarVista, pedir, aoResponder, aoSair, aoVencer } = props
  const { envelope, eu } = vista
  const { cor } = abrir.empresa
  const arquivos = useDocumentosDoLink(link, vista, aoVencer)
  // The memo keeps the list and its indices steady between renders; atual and vistos point into it
  // by index.
  const lugares = useMemo(() => lugaresDaPessoa(vista), [vista])
  const [abertos, setAbertos] = useState<ReadonlySet<string>>(new Set())
  const semFolha = useFolhasQueNaoApareceram()
  // A ticked reading box counts as unticked while a page is still to be read. The stored draft is
  // left alone, so the tick returns once faltaLer clears. Everything below must use this copy, not
  // props.rascunho.
  const rascunho = { ...props.rascunho, leu: props.rascunho.leu && !semFolha.faltaLer }
  // An index into lugares. It is valid to read even when the list is empty, because the uses allow
  // for undefined.
  const [atual, setAtual] = useState(0)
  // Quem volta a meio, com outro código, não passa outra vez pelo que já preencheu.
  const [vistos, setVistos] = useState<ReadonlySet<number>>(
    () => new Set([0, ...lugares.flatMap((lugar, i) => (estaPreenchido(lugar, rascunho.preenchimento) ? i : []))]),
  )
  const [folha, setFolha] = useState<Folha | null>(null)
  // noPainel tells whether the answer section is in view; it moves the progress from step 2 to 3
  // and hides the fixed button.
  const [painel, noPainel] = useEstaAVista<HTMLElement>()

  // Until this is true no field gets the focus, as emFoco stays undefined.
  const todosAbertos = envelope.documentos.every(({ id }) => abertos.has(id))
  const preenchimento = preenchimentoDe(rascunho)
  // Receives the adjusted draft, so an answer cannot go out as read while faltaLer holds.
  const envio = useEnvioDaResposta({
    vista,
    rascunho,
    baixados: arquivos.baixados,
    todosAbertos,
    pedir,
    aoResponder,
    aoSair,
  })
  const guia = guiaDoPreenchimento({ todosAbertos, lugares, atual, preenchimento, vistos })

  function preencher(mudanca: Partial<Preenchimento>) {
    // The merge is one level deep: assinatura, rubrica and textos are each replaced whole, so a
    // caller changing one text must send all of them.
    aoMudar(antes => ({ preenchimento: { ...antes.preenchimento, ...mudanca } }))
    // Closing here serves all the sheets that fill something in; they count on it.
    setFolha(null)
  }
  const irAoPainel = () => painel.current?.scrollIntoView({ behavior: 'smooth', block: 'start' })

  function passarPor(indice: number) {
    setAtual(indice)
    // A new Set is needed because React ignores an update that returns the same object.
    setVistos(antes => new Set(antes).add(indice))
  }

  function abrirLugar(campo: CampoDeAssinatura) {
    // indexOf compares by reference. It works because lugares and the tapped fields both come from
    // the objects in vista.eu.campos; a copied field would give -1.
    passarPor(lugares.indexOf(campo))
    const { assinatura } = preenchimento
    // Comes before any look at the signature, since a text field does not depend on one.
    if (campo.tipo === 'texto') return setFolha(campo)
    // A digital signature is made in the panel, so there is no sheet to open for it.
    if (assinatura?.tipo === 'digital') return irAoPainel()
    // A visto with no signature yet also starts here: the signature comes first, because the visto
    // may be derived from it.
    if (campo.tipo === 'assinatura' || !assinatura) return setFolha('como')
    // A typed name can yield the visto without asking. A drawn signature, or a name that yields
    // nothing, opens the pad instead.
    const visto = assinatura.tipo === 'digitada' && vistoDigitado(assinatura.nome)
    if (visto) preencher({ rubrica: visto })
    else setFolha('visto')
  }

  function seguirGuia() {
    const lugar = lugares[guia.indice]
    // Tested before lugar, as going on to the panel needs no field.
    if (guia.tipo === 'continuar') return irAoPainel()
    if (!lugar) return
    // A folha prende a rolagem: o lugar já tem de estar à vista quando ela abre.
    irPara(`[data-campo="${lugar.id}"]`, guia.tipo === 'preencher' ? 'instant' : 'smooth')
    // Only "preencher" opens the field; otherwise it is just marked as visited and made current,
    // which is what the next guide is computed from.
    if (guia.tipo === 'preencher') abrirLugar(lugar)
    else passarPor(guia.indice)
  }

  // Pages are kept as "document:page", so page 3 of d1 is "d1:3" and seeing it again adds nothing.
  // The Set is copied to leave the previous draft unchanged.
  const aoVerPagina = (documentoId: string, pagina: number) =>
    aoMudar(({ paginasVistas }) => ({ paginasVistas: new Set(paginasVistas).add(`${documentoId}:${pagina}`) }))

  return (
    <>
      <PassosDoAndamento atual={noPainel ? 3 : 2} cor={cor} passos={PASSOS} />
      <h1 className="text-xl font-bold break-words">{envelope.titulo}</h1>
      <DocumentosParaLer
        vista={vista}
        arquivos={arquivos}
        preenchimento={preenchimento}
        cor={cor}
        emFoco={todosAbertos ? lugares[atual]?.id : undefined}
        aoAbrir={id => setAbertos(antes => new Set(antes).add(id))}
        aoVerPagina={aoVerPagina}
        aoDesenharPagina={semFolha.aoDesenharPagina}
        aoAbrirArquivo={semFolha.aoAbrirArquivo}
        aoTocar={abrirLugar}
      />

      <section
        ref={painel}
        tabIndex={-1}
        aria-label="A sua resposta"
        className="flex scroll-mt-4 flex-col gap-4 outline-none"
      >
        <PassoDasProvas
          vista={vista}
          cor={cor}
          pedir={pedir}
          aoSair={aoSair}
          aoEnviar={tipo =>
            aoMudarVista(({ eu }) => ({
              eu: { ...eu, evidencias: eu.evidencias.map(uma => (uma.tipo === tipo ? { tipo, enviada: true } : uma)) },
            }))
          }
        />
        <PassoDigital
          link={link}
          vista={vista}
          cor={cor}
          pedir={pedir}
          metodo={rascunho.metodo}
          feita={rascunho.digital}
          aoEscolher={metodo => aoMudar(() => ({ metodo }))}
          aoSair={aoSair}
          aoConcluir={digital => {
            // The result is written twice: the draft feeds the feita prop of PassoDigital, and the
            // vista must agree with it.
            aoMudar(() => ({ digital }))
            aoMudarVista(() => ({ assinaturaDigital: digital }))
          }}
        />
        {!ehDigital(rascunho.metodo) && (
          <SuaAssinatura
            preenchimento={preenchimento}
            rubricarTodas={eu.rubricarTodas}
            cor={cor}
            aoTrocar={() => setFolha('como')}
            aoDesenhar={() => setFolha('desenhar')}
            aoDigitar={() => setFolha('digitar')}
          />
        )}
        <PainelDaResposta
          vista={vista}
          rascunho={rascunho}
          cor={cor}
          faltaLer={semFolha.faltaLer}
          aoMudar={mudanca => aoMudar(() => mudanca)}
        />
        {envio.faltas.length > 0 && (
          <div id="faltas-da-resposta">
            <Aviso papel="alert" className="text-base!">
              <p className="font-semibold">Falta pouco:</p>
              <ul className="list-disc pl-5">
                {envio.faltas.map(falta => (
                  <li key={falta}>{falta}</li>
                ))}
              </ul>
            </Aviso>
          </div>
        )}
        {envio.mensagem && !envio.faltas.length && (
          <Aviso gravidade="impede" papel="alert" className="text-base!">
            {envio.mensagem}
          </Aviso>
        )}
        <BotaoPrincipal cor={cor} ocupado={envio.enviando} onClick={envio.enviarResposta}>
          {envio.enviando ? 'Enviando…' : CONCLUIR[rascunho.resposta ?? 'concordo']}
        </BotaoPrincipal>
        <Botao variante="fantasma" className="self-center text-base! underline" onClick={() => setFolha('recusa')}>
          Recusar o documento
        </Botao>
        {/* Está na região para que, ao sumir, quem a apertou siga da resposta, e não do alto do documento. */}
        {!noPainel && (
          <div className="fixed inset-x-0 bottom-0 z-20 border-t border-slate-200 bg-white/95 p-3">
            <div className="mx-auto max-w-2xl">
              <BotaoPrincipal cor={cor} desligado={guia.tipo === 'abrindo'} onClick={seguirGuia}>
                {guia.tipo === 'preencher' ? <PenLine aria-hidden size={20} /> : <ArrowDown aria-hidden size={20} />}
                {guia.texto}
              </BotaoPrincipal>
            </div>
          </div>
        )}
      </section>

      {folha !== null && (
        <FolhaAberta
          folha={folha}
          vista={vista}
          cor={cor}
          textos={preenchimento.textos}
          envio={envio}
          preencher={preencher}
          abrir={setFolha}
        />
      )}
    </>
  )
}
