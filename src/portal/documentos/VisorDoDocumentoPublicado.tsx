/*
 * Shows a published document in the portal and takes the person's answer to it. The HTML gets the
 * company logo and a style for narrow screens before it goes into the frame. Below it stands
 * either the answer already given or the means to give one: three choices for an 'espelho', a
 * single receipt button for other types. Both send through the same responder, which passes on the
 * loaded document itself along with the answer, and the hook that wraps the call supplies the busy
 * flag and the error.
 */
import { useState } from 'react'
import { type CienciaDoDocumento, devolverLogoDaEmpresa } from '@/comunicacao/publicados/publicado'
import { MAXIMO_DA_RESSALVA, RESPOSTAS_DO_DOCUMENTO } from '@/comunicacao/publicados/respostas'
import { paraISO } from '@/data/calendario/fuso'
import { ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { CabecalhoDaTela } from '../moldura/blocos/cabecalhos'
import { EsqueletoDoPortal, FalhaComNovaTentativa } from '../moldura/blocos/estados'
import { AvisoDoPortal, BotaoDoPortal, CartaoDoPortal, SecaoDoPortal, SeloDoPortal } from '../moldura/blocos/kit'
import { usePortal } from '../moldura/contexto'
import { instanteEmPalavras } from '../moldura/datasEmPalavras'
import type { DocumentoDoPortal } from '../moldura/fonteDoPortal'
import type { ItemPublicado } from '../moldura/itemPublicado'
import { DocumentoNaoAchado } from './DocumentoNaoAchado'
import { PortaoDaAdesao } from './PortaoDaAdesao'
import { comEstiloDeTelaEstreita } from './papelNaTela'
import { useCarregar } from './useCarregar'
import { useRespostaAoPapel } from './useRespostaAoPapel'
import { VisorDoPapel } from './VisorDoPapel'

/**
 * Derived from the stored record, so the answers offered here follow that type. NonNullable is
 * needed because a record may carry no answer at all.
 */
type Resposta = NonNullable<CienciaDoDocumento['resposta']>
/**
 * The note is required by the type; agreeing sends an empty string.
 */
type Responder = (resposta: Resposta, ressalva: string) => void

/** Com uma ressalva, diz-se qual: sem o texto, ninguém saberia o que corrigir. */
function RespostaAoEspelho({ responder, gravando }: { responder: Responder; gravando: boolean }) {
  const { online } = usePortal()
  // Null means the person is still choosing. 'concordo' is excluded because it is sent at once and
  // does not open the form.
  const [escolhida, setEscolhida] = useState<Exclude<Resposta, 'concordo'> | null>(null)
  // Kept here and not inside the form's markup, so going back to the choices and picking the other
  // one does not lose what was typed.
  const [ressalva, setRessalva] = useState('')
  const [erro, setErro] = useState('')
  // Agreeing writes straight away, so it is switched off without a connection. The other two
  // merely open the form and stay usable offline; there it is the submit button that is switched
  // off.
  if (!escolhida)
    return (
      <div className="flex flex-col gap-2">
        <BotaoDoPortal ocupado={gravando} desligado={!online} aoClicar={() => responder('concordo', '')}>
          {RESPOSTAS_DO_DOCUMENTO.concordo}
        </BotaoDoPortal>
        {(['ressalva', 'discordo'] as const).map(resposta => (
          <BotaoDoPortal key={resposta} tipo="segundo" desligado={gravando} aoClicar={() => setEscolhida(resposta)}>
            {RESPOSTAS_DO_DOCUMENTO[resposta]}
          </BotaoDoPortal>
        ))}
      </div>
    )
  return (
    <CartaoDoPortal className="p-4">
      <form
        className="flex flex-col gap-3"
        onSubmit={evento => {
          // Without this the browser would submit the form itself and reload the page, losing the
          // text.
          evento.preventDefault()
          // Trimming serves just the test: a note of three spaces stops here, but an accepted one
          // is sent exactly as typed.
          if (!ressalva.trim()) return setErro('Escreva o que não está certo.')
          responder(escolhida, ressalva)
        }}
      >
        <label className="flex flex-col gap-1">
          <span className="font-medium text-slate-900">O que não está certo?</span>
          <span className="text-sm text-slate-600">Diga o dia e o horário, se souber.</span>
          <textarea
            className="campo"
            rows={4}
            maxLength={MAXIMO_DA_RESSALVA}
            value={ressalva}
            aria-invalid={!!erro}
            onChange={({ target }) => {
              setRessalva(target.value)
              // The error goes away with the first change; the text is checked again on the next
              // submit.
              setErro('')
            }}
          />
          {erro && (
            <span role="alert" className="text-sm text-red-700">
              {erro}
            </span>
          )}
        </label>
        <BotaoDoPortal enviar ocupado={gravando} desligado={!online}>
          Enviar: {RESPOSTAS_DO_DOCUMENTO[escolhida].toLowerCase()}
        </BotaoDoPortal>
        <BotaoDoPortal tipo="segundo" desligado={gravando} aoClicar={() => setEscolhida(null)}>
          Voltar
        </BotaoDoPortal>
      </form>
    </CartaoDoPortal>
  )
}

/**
 * Takes the place of the buttons once a ciencia exists. The status role lets screen readers
 * announce the change, and the note keeps the line breaks the person typed.
 */
function RespostaDada({ ciencia }: { ciencia: NonNullable<DocumentoDoPortal['ciencia']> }) {
  const { hoje } = usePortal()
  // The answer may be missing, in a plain acknowledgement; the badge then falls back to 'Você
  // confirmou'.
  const { resposta, ressalva, em } = ciencia
  return (
    <div role="status">
      <div ref={ditoAoAparecer}>
        <SecaoDoPortal titulo="A sua resposta">
          <SeloDoPortal tom="certo">{resposta ? RESPOSTAS_DO_DOCUMENTO[resposta] : 'Você confirmou'}</SeloDoPortal>
          {ressalva && <p className="whitespace-pre-line">{ressalva}</p>}
          <p className="text-sm text-slate-600">{instanteEmPalavras(paraISO(em), hoje)}</p>
        </SecaoDoPortal>
      </div>
    </div>
  )
}

export function VisorDoDocumentoPublicado({ id, item }: { id: string; item: ItemPublicado }) {
  const { fonte, online } = usePortal()
  const lido = useCarregar(() => fonte.papel(id), id)
  const { dado, pronto, erro, recarregar } = lido
  const marca = useCarregar(async () => fonte.marca(dado?.empresaId), dado?.empresaId ?? '')
  const resposta = useRespostaAoPapel('documentos_publicados', lido)
  if (erro) return <FalhaComNovaTentativa titulo="Não deu para abrir o documento" texto={erro} tentar={recarregar} />
  if (!dado) return pronto ? <DocumentoNaoAchado /> : <EsqueletoDoPortal linhas={6} />

  // Dado is already known to be present here, and the whole document goes with the answer. The
  // void drops the promise, since the click handlers do not wait for it; failures show up through
  // resposta.erro. In the markup below, the hash as key remounts the answer form when the paper's
  // content changes, so a note drafted for one version is not carried over to another.
  const responder: Responder = (qual, ressalva) => void resposta.responder(() => fonte.responder(dado, qual, ressalva))
  return (
    <>
      <CabecalhoDaTela titulo={item.titulo} voltarPara="documentos" aoLadoDaLista />
      <VisorDoPapel
        titulo={item.titulo}
        html={comEstiloDeTelaEstreita(devolverLogoDaEmpresa(dado.html, marca.dado?.logoDataUrl))}
      />
      {dado.ciencia ? (
        <RespostaDada ciencia={dado.ciencia} />
      ) : (
        <PortaoDaAdesao>
          {resposta.erro && (
            <AvisoDoPortal tom="grave" papel="alert">
              {resposta.erro}
            </AvisoDoPortal>
          )}
          {dado.tipo === 'espelho' ? (
            <RespostaAoEspelho key={dado.hash} responder={responder} gravando={resposta.gravando} />
          ) : (
            <BotaoDoPortal ocupado={resposta.gravando} desligado={!online} aoClicar={() => responder('concordo', '')}>
              Recebi este documento
            </BotaoDoPortal>
          )}
        </PortaoDaAdesao>
      )}
    </>
  )
}
