/*
 * Draws the reply area of a request and sends the decision taken on it. The draft lives in local
 * state, while the request's props and the configuration decide on each render whether the form, a
 * short note or nothing is shown. Sending runs the form check, then gravar around enviarDecisao,
 * and the draft is cleared only if that succeeds.
 */
import { useState } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { decideOTipo, normalizarConfigDosPedidos } from '../configuracao'
import { MAXIMO_DO_TEXTO_DO_PEDIDO, textoDeVariasLinhas } from '../dadosDoPedido'
import { FotoOuDocumento } from '../FotoOuDocumento'
import type { ArquivoPreparado } from '../prepararArquivo'
import { CONFIG_PORTAL_PEDIDOS, type PedidoDoPortal } from '../tipos'
import { DECISOES, type Decisao, enviarDecisao, errosDaResposta } from './decisoes'

const MAXIMO_DO_MOTIVO = 600
/**
 * The segments follow the key order of DECISOES: resolver, devolver, recusar.
 */
const OPCOES = (Object.keys(DECISOES) as Decisao[]).map(valor => ({ valor, rotulo: DECISOES[valor].rotulo }))
/**
 * Labels the same text box by decision: texto is the answer in two cases and the list of what is
 * missing in the other.
 */
const PERGUNTA: Readonly<Record<Decisao, string>> = {
  resolver: 'Resposta',
  devolver: 'O que falta',
  recusar: 'Resposta',
}

/**
 * The hooks run before the early returns, so their order holds whichever branch is drawn.
 */
export function RespostaAoPedido({ pedido: { id, tipo, estado, aberto, resposta } }: { pedido: PedidoDoPortal }) {
  const { uid, role, isSuperAdmin } = useAuth()
  const config = useDoc<{ id: string }>('config', CONFIG_PORTAL_PEDIDOS)
  const { tipos, respostas } = normalizarConfigDosPedidos(config.data)
  // Sem a configuração lida, as de fábrica se passariam pelas da empresa.
  const prontas = config.carregando || config.erro ? [] : respostas[tipo]
  const [decisao, setDecisao] = useState<Decisao>('resolver')
  const [texto, setTexto] = useState('')
  const [motivo, setMotivo] = useState('')
  const [arquivos, setArquivos] = useState<ArquivoPreparado[]>([])
  // Set by FotoOuDocumento while a file is being prepared. Sending stays disabled meanwhile, so
  // the reply doesn't leave without the file.
  const [preparando, setPreparando] = useState(false)
  const { gravar, gravando } = useGravacao()
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaResposta({ texto, motivo }, decisao))
  // O que já espera pela pessoa não se devolve outra vez.
  const opcoes = OPCOES.filter(({ valor }) => valor !== 'devolver' || estado !== 'devolvido')

  async function enviar() {
    if (cobrarErros()) return
    // With a falsy result from gravar, the text, reason, files and decision stay as they were and
    // can be sent again.
    if (await gravar(() => enviarDecisao(id, decisao, { texto, motivo, arquivos }, role), DECISOES[decisao].fazendo)) {
      setTexto('')
      setMotivo('')
      setArquivos([])
      // A request in the devolvido state loses the devolver option, so a decision left on devolver
      // would have no segment to show it.
      setDecisao('resolver')
    }
  }
  // O que já se escreveu fica à vista, ainda que um colega encerre o pedido ou a pessoa o cancele no meio.
  const escreveu = !!texto.trim() || !!motivo.trim() || arquivos.length > 0
  // Enquanto se envia, quem encerrou foi esta resposta: se foi outra, o envio volta recusado. E ela pode ter chegado sem que a
  // confirmação voltasse.
  const chegou = gravando || resposta === textoDeVariasLinhas(texto)
  // A closed request keeps the form only for a draft that wasn't delivered. The draft goes through
  // textoDeVariasLinhas before the comparison, so differences that this cleaning removes don't
  // count. With "Outra resposta" as the closing answer, a different draft stays in view; if both
  // are equal, the block disappears.
  if (!aberto && (!escreveu || chegou)) return null
  // The note appears only when nothing is written, so a draft isn't taken away if the
  // configuration changes while someone is typing.
  if (!escreveu && !decideOTipo({ uid, role, isSuperAdmin }, tipos[tipo]))
    return (
      <p className="mt-3 text-sm text-slate-600">Este tipo de pedido é decidido por outras pessoas da sua empresa.</p>
    )
  return (
    <BlocoDaJanela titulo="A sua resposta">
      <div className="flex flex-col gap-4">
        {!aberto && (
          <Aviso>
            Este pedido foi encerrado enquanto você escrevia, e a sua resposta não foi enviada. Copie o que ainda
            servir.
          </Aviso>
        )}
        <Segmentos rotulo="O que fazer" valor={decisao} opcoes={opcoes} aoMudar={setDecisao} />
        {prontas.length > 0 && decisao !== 'devolver' && (
          <CampoForm label="Resposta pronta">
            <Selecao
              value=""
              vazio="Escolha para preencher"
              opcoes={prontas.map(pronta => ({ id: pronta.id, nome: pronta.titulo }))}
              aoEscolher={escolhida => {
                const pronta = prontas.find(uma => uma.id === escolhida)
                // The ready answer is added after the draft, not put in its place: "Olá" and "Pode
                // vir." become two paragraphs with a blank line between. An empty draft is
                // filtered out, so no blank line opens the text. The select's value stays empty,
                // ready for another choice.
                if (pronta) setTexto([texto.trim(), pronta.texto].filter(Boolean).join('\n\n'))
              }}
            />
          </CampoForm>
        )}
        <CampoForm label={PERGUNTA[decisao]} required error={erros.texto} hint="A pessoa lê isto no portal.">
          <CaixaDeTexto rows={4} maxLength={MAXIMO_DO_TEXTO_DO_PEDIDO} value={texto} aoMudar={setTexto} />
        </CampoForm>
        {decisao === 'recusar' && (
          <CampoForm label="Motivo" required error={erros.motivo}>
            <CaixaDeTexto rows={2} maxLength={MAXIMO_DO_MOTIVO} value={motivo} aoMudar={setMotivo} />
          </CampoForm>
        )}
        <FotoOuDocumento arquivos={arquivos} mudar={setArquivos} aoPreparar={setPreparando} />
        <Botao className="self-end" disabled={gravando || preparando || !aberto} onClick={() => void enviar()}>
          {gravando ? 'Enviando…' : DECISOES[decisao].rotulo}
        </Botao>
      </div>
    </BlocoDaJanela>
  )
}
