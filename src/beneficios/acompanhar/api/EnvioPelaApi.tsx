/*
 * Offers to create the order at the provider through its API, shows the last attempt and lets an
 * Admin unlock an uncertain one. The company's setting, the last attempt and the order go to
 * `podeEnviarPelaApi`, which decides between a button and a reason. Both gestures ask the person
 * first and then run through `trabalhar`. The attempt on display comes from its stored document,
 * not from the reply to the call.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { temPapel } from '@/sessao/permissoes/ator'
import { movePedidos } from '../../pedidos/quemPode'
import { pedirMotivo } from '../perguntas'
import type { PedidoNaTela } from '../usePedidoNaTela'
import { beneficioApiAjustar, beneficioApiEnviar } from './funcoes'
import {
  AJUSTES_DA_API,
  type AjusteDaApi,
  ENVIOS,
  type EnvioDaApi,
  estadoDoEnvio,
  idDoAjusteDaApi,
  PROVEDORES_DE_API,
  podeEnviarPelaApi,
  provedorDaApi,
} from './podeEnviarPelaApi'

/**
 * Spread into both questions that come after an earlier attempt, so the person has to say how they
 * checked before a second purchase becomes possible.
 */
const CONFERI = { rotulo: 'Como você conferiu que o pedido não chegou à fornecedora?', tom: 'atencao' } as const

export function EnvioPelaApi({ tela: { pedido, ator, ocupado, trabalhar } }: { tela: PedidoNaTela }) {
  const { id: pedidoId, empresaId, operadora, totais } = pedido
  const notify = useToast()
  // `|| null` makes the `&&` below yield either an id or `null`, never `false`. The hooks still
  // run for an operadora without an API, as React needs them in the same order on each render.
  const temApi = PROVEDORES_DE_API.has(operadora) || null
  const { data: ajuste, carregando } = useDoc<AjusteDaApi>(
    AJUSTES_DA_API,
    temApi && idDoAjusteDaApi(empresaId, operadora),
  )
  const { data: envioAnterior } = useDoc<EnvioDaApi>(ENVIOS, temApi && pedidoId)
  const provedor = provedorDaApi(operadora, ajuste?.ensaio)
  // Waits for the setting because `ensaio` changes the provider: deciding earlier could show the
  // ordinary provider's reason during a demonstration.
  if (!provedor || carregando) return null
  const { nome } = provedor
  const { pode, motivo } = podeEnviarPelaApi({ provedor, pedido, ajuste, envioAnterior, agoraMs: Date.now() })
  const incerto = envioAnterior && estadoDoEnvio(envioAnterior, Date.now()) === 'incerto'

  async function enviar() {
    const pergunta = {
      titulo: `Criar o pedido na ${nome}?`,
      mensagem: `${formatarCentavos(totais.totalCentavos)}, em ${ajuste?.ambiente === 'producao' ? 'produção: é uma compra de verdade' : 'homologação: é um teste'}.`,
      confirmar: 'Criar o pedido',
    }
    // A first attempt asks for a plain confirmation and gives `true`; after an earlier one a
    // written reason is asked for and comes back as text. A falsy answer stops the sending.
    const sim = await (envioAnterior ? pedirMotivo({ ...pergunta, ...CONFERI }) : pedirConfirmacao(pergunta))
    if (!sim) return
    // For `true` this is `false`, and spreading `false` adds nothing to the request. For text such
    // as " liguei lá " it adds the confirmation flag and the reason "liguei lá".
    const deNovo = sim !== true && { confirmouQueNaoSubiu: true, motivoConfirmacao: sim.trim() }
    const resposta = await trabalhar('enviar pela API', () => beneficioApiEnviar({ pedidoId, ...deNovo }))
    if (!resposta) return
    if (resposta.resultado !== 'criado') return notify(`A ${nome} não confirmou: ${resposta.motivo}`, 'error')
    // Three endings: the order was marked as sent; it was created in production but not marked, so
    // the person has to check it and mark it; or it was a test.
    const fim = resposta.marcadoEnviado
      ? 'O pedido já ficou como "Enviado à operadora".'
      : ajuste?.ambiente === 'producao'
        ? 'O pedido mudou aqui durante o envio: confira-o e marque como enviado.'
        : '(Homologação: é um pedido de teste.)'
    notify(`Pedido criado na ${nome}: ${resposta.orderGroupCode}. ${fim}`)
  }

  // Does not send anything: it records the reason and frees the order for another try. It never
  // appears beside "Enviar pela API", since an uncertain attempt is itself an impediment.
  async function liberar() {
    const motivo = await pedirMotivo({ titulo: 'Liberar nova tentativa?', confirmar: 'Liberar', ...CONFERI })
    if (motivo)
      await trabalhar('liberar nova tentativa', () => beneficioApiAjustar({ acao: 'liberar', pedidoId, motivo }))
  }

  return (
    <section className="flex flex-col items-start gap-2 border-t border-slate-200 pt-3 text-slate-700">
      <h4 className="font-medium text-slate-900">Pela API da {nome}</h4>
      {motivo && <p>{comInicialMaiuscula(motivo)}</p>}
      {envioAnterior && (
        <p className="text-xs">
          Última tentativa: {envioAnterior.porNome}, {dataHoraBr(envioAnterior.em)} ·{' '}
          {envioAnterior.orderGroupCode ?? envioAnterior.motivo ?? 'sem resposta ainda'}
        </p>
      )}
      {pode && movePedidos(ator) && (
        <Botao variante="secundario" disabled={ocupado} onClick={() => void enviar()}>
          Enviar pela API
        </Botao>
      )}
      {incerto && temPapel(ator, 'Admin') && (
        <Botao variante="secundario" disabled={ocupado} onClick={() => void liberar()}>
          Liberar nova tentativa
        </Botao>
      )}
    </section>
  )
}
