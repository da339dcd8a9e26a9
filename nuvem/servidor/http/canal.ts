import websocket from '@fastify/websocket'
import type { FastifyInstance } from 'fastify'
import type { WebSocket } from 'ws'
import { LIMITE_DA_MENSAGEM, MENSAGEM_DE_UM_ESTRANHO } from '../../comum/protocolo'
import { ROTA_DO_CANAL } from '../../comum/rotas'
import type { Canal } from '../canal/canal'
import type { Conexao } from '../canal/conexao'
import { aoDescomprimir, limitar } from './porDentroDoFio'

const PEDIDOS_AO_MESMO_TEMPO = 200
/** Com tanto por sair, a página não está lendo: deixa-se de ler o que ela pede, e as respostas param de crescer. */
const MAXIMO_POR_SAIR = 2 * 1_048_576
/**
 * O que espera resposta ocupa memória, e recusá-lo tiraria da ordem as gravações de um telefone: acima disto, nada mais se lê desta
 * pessoa, por nenhuma das ligações dela, até haver respostas.
 */
const MAXIMO_POR_RESPONDER = 48 * 1_048_576
const PRAZO_PARA_ENTRAR_MS = 20_000
const INTERVALO_DO_SINAL_MS = 30_000
const COMPRIMIR_ACIMA_DE = 4_096
const LOCAL = /^(?:127\.|::1$|::ffff:127\.)/

const ehEstranho = ({ pessoa }: Conexao): boolean => !pessoa || (!pessoa.ambiente && pessoa.ator.tipo === 'anonima')

export async function rotaDoCanal(app: FastifyInstance, canal: Canal): Promise<void> {
  await app.register(websocket, {
    options: {
      maxPayload: LIMITE_DA_MENSAGEM,
      autoPong: false,
      perMessageDeflate: { serverNoContextTakeover: true, concurrencyLimit: 4 },
    },
  })
  const ligados = new Map<WebSocket, { conexao: Conexao; regularALeitura: () => void }>()
  const porResponder = new Map<string, number>()
  const esperaDemais = ({ pessoa }: Conexao) => (porResponder.get(pessoa?.uid ?? '') ?? 0) > MAXIMO_POR_RESPONDER
  /** O que um estranho manda, que é sempre pouco, não conta. */
  const contarEspera = (uid: string | undefined, bytes: number) => {
    if (!uid) return
    const antes = porResponder.get(uid) ?? 0
    const agora = antes + bytes
    if (agora) porResponder.set(uid, agora)
    else porResponder.delete(uid)
    if (antes > MAXIMO_POR_RESPONDER === agora > MAXIMO_POR_RESPONDER) return
    for (const { conexao, regularALeitura } of ligados.values()) if (conexao.pessoa?.uid === uid) regularALeitura()
  }

  // Quem sumiu sem avisar (celular sem sinal) não fica ligado para sempre.
  const ronda = setInterval(() => {
    for (const [fio, { conexao }] of ligados) {
      if (!conexao.viva) fio.terminate()
      conexao.viva = false
      fio.ping()
    }
  }, INTERVALO_DO_SINAL_MS)
  app.addHook('onClose', () => clearInterval(ronda))

  // Dentro de um registro próprio: só depois do plugin pronto as rotas passam a aceitar o canal.
  await app.register(async dentro => {
    // Comprimir vale para quem está longe; no mesmo computador só atrasa.
    dentro.addHook('onRequest', async ({ ip, headers }) => {
      // Um túnel ou um proxy neste computador traz gente de longe.
      if (LOCAL.test(ip) && !('x-forwarded-for' in headers)) delete headers['sec-websocket-extensions']
    })
    dentro.get(ROTA_DO_CANAL, { websocket: true }, (fio, pedido) => {
      let emAndamento = 0
      let porAbrir: (() => void) | undefined
      // De quem é a mensagem comprimida que ainda não chegou ao fim: só então se sabe quanto ocupa.
      let aMeio: string | undefined
      const regularALeitura = () => {
        // O lugar dela só fica livre com o resto: por não o ler, ficariam todas à espera umas das outras.
        const espera = !aMeio && esperaDemais(conexao)
        if (espera || emAndamento >= PEDIDOS_AO_MESMO_TEMPO || fio.bufferedAmount > MAXIMO_POR_SAIR) fio.pause()
        else if (fio.isPaused) fio.resume()
        if (espera) return
        const abrir = porAbrir
        porAbrir = undefined
        abrir?.()
      }
      const conexao = canal.ligar({
        get bufferedAmount() {
          return fio.bufferedAmount
        },
        get readyState() {
          return fio.readyState
        },
        send(texto, aoSair) {
          limitar(fio, ehEstranho(conexao) ? MENSAGEM_DE_UM_ESTRANHO : LIMITE_DA_MENSAGEM)
          fio.send(texto, { compress: texto.length > COMPRIMIR_ACIMA_DE }, () => {
            regularALeitura()
            aoSair()
          })
        },
        close: (codigo, motivo) => fio.close(codigo, motivo),
      })
      limitar(fio, MENSAGEM_DE_UM_ESTRANHO)
      ligados.set(fio, { conexao, regularALeitura })
      const largarLugar = () => {
        contarEspera(aMeio, -LIMITE_DA_MENSAGEM)
        aMeio = undefined
      }
      aoDescomprimir(fio, descomprimir => {
        if (aMeio) return descomprimir()
        porAbrir = () => {
          aMeio = conexao.pessoa?.uid
          contarEspera(aMeio, LIMITE_DA_MENSAGEM)
          descomprimir()
        }
        regularALeitura()
      })
      const semEntrar = setTimeout(() => conexao.pessoa ?? fio.close(4000, 'sem entrar'), PRAZO_PARA_ENTRAR_MS)

      fio.on('message', async (dados: Buffer, binario) => {
        const uid = conexao.pessoa?.uid
        emAndamento++
        contarEspera(uid, dados.length)
        largarLugar()
        regularALeitura()
        await canal.receber(conexao, binario ? '' : String(dados))
        emAndamento--
        contarEspera(uid, -dados.length)
        regularALeitura()
      })
      fio.on('ping', dados => {
        fio.pong(dados, false, regularALeitura)
        regularALeitura()
      })
      fio.on('pong', () => {
        conexao.viva = true
      })
      fio.on('error', erro => pedido.log.info({ motivo: erro.message }, 'canal interrompido'))
      fio.on('close', () => {
        clearTimeout(semEntrar)
        ligados.delete(fio)
        largarLugar()
        canal.desligar(conexao)
      })
    })
  })
}
