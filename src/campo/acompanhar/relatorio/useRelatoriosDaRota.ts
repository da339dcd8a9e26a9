/*
 * Gives a route's screen its actions on the report of a post: open it, send it to the client as a
 * PDF, or pass its link on. Opening and sending build the same HTML through `montar`, which joins
 * the visit's data, the client's record and the order of the stops. `andamento` names the post and
 * step under way and is cleared when an action ends, while `falhas` keeps the latest sending
 * failure of each post until the next try.
 */
import { idDoDocumento, onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { entregarTexto } from '@/data/aparelho/entregarTexto'
import { useCollection } from '@/data/leituras/ganchos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { pdfParaEnvio } from '@/data/pdf/pdfParaEnvio'
import { useToast } from '@/data/ui/avisos/toasts'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { mensagemDaChamada } from '../../checklists/modelos/tratativa'
import { comJanela } from '../../checklists/registros/imprimir'
import type { ExecucaoVisita, ParadaDaRota, RotaDeVisita } from '../../visitar/tipos'
import { kmAteOPosto } from './kmAteOPosto'
import { relatorioDaVisitaNoPosto } from './papelDaVisita'
import { enviarRelatorioDaVisitaAoCliente, linkValidoDaVisita } from './visitaEnvio'
import { dadosDoRelatorioDaVisita } from './visitaRelatorioDados'

interface DaRota {
  exec: ExecucaoVisita
  rota: Pick<RotaDeVisita, 'paradas'>
  /** Sai no papel, para quem a conhece. */
  cidadeDoPosto?: (postoId: string) => string | null | undefined
}

/** Os relatórios dos postos de uma rota: abrir, mandar ao cliente e passar o link adiante. */
export function useRelatoriosDaRota({ exec, rota, cidadeDoPosto }: DaRota) {
  const notify = useToast()
  const marca = marcaDaIdentidade(useIdentidadeVisual())
  // Live records of what was sent for this execution; `envioDe` searches them, so a post without a
  // record gives null.
  const { data: envios, carregando, erro: erroAoLer } = useCollection('visitas_envios', onde('execId', '==', exec.id))
  /** O posto e o que se faz com o relatório dele. */
  const [andamento, setAndamento] = useState<{ postoId: string; passo: 'abrindo' | 'pdf' | 'envio' | 'link' } | null>(
    null,
  )
  // Keyed by post, where an empty string means that the latest try has not failed.
  const [falhas, setFalhas] = useState<Readonly<Record<string, string>>>({})
  const envioDe = (postoId: string) => envios.find(envio => envio.postoId === postoId) ?? null

  async function montar(parada: ParadaDaRota): Promise<string> {
    const { postoId, postoNome } = parada
    // `cliente` is taken out of the result under another name because `...dados` is spread last
    // below; left in, it would overwrite the client object put together there.
    const { cliente: doDia, ...dados } = await dadosDoRelatorioDaVisita({ exec, postoId, envio: envioDe(postoId) })
    // The client stored with the day's visit comes before the one on the stop. With neither, the
    // record is not read at all and `cliente` stays undefined.
    const clienteId = doDia?.id ?? parada.clienteId
    // Quem só faz a rota não lê o cadastro; sem sinal, vale o nome que está na parada.
    const [cliente] = clienteId
      ? await lerUmaVez('clientes', onde(idDoDocumento(), '==', clienteId)).catch(() => [])
      : []
    return relatorioDaVisitaNoPosto({
      exec,
      postoId,
      postoNome: postoNome || 'Posto',
      ordemDosPostos: rota.paradas.map(parada => parada.postoId),
      cliente: {
        nome: cliente?.nome || (doDia?.nome ?? parada.clienteNome) || '',
        contatoNome: cliente?.contatoNome,
        telefone: cliente?.telefone,
      },
      postoEndereco: cidadeDoPosto?.(postoId),
      marca,
      permanenciaMinimaMin: exec.permanenciaMinMin,
      kmAteOLocal: kmAteOPosto(exec, postoId),
      ...dados,
    })
  }

  async function abrir(parada: ParadaDaRota): Promise<void> {
    setAndamento({ postoId: parada.postoId, passo: 'abrindo' })
    // `montar` goes in as a function, so the window helper decides when it runs. The failure comes
    // back as a value to be shown, which is why there is no catch here.
    const erro = await comJanela('o relatório', () => montar(parada))
    if (erro) notify(erro, 'error')
    setAndamento(null)
  }

  async function enviar(parada: ParadaDaRota): Promise<void> {
    const { postoId } = parada
    // Merges into the previous map, so a failure on one post does not wipe out that of another.
    const contar = (falha: string) => setFalhas(antes => ({ ...antes, [postoId]: falha }))
    // Clears the old failure before the new try, or it would stay on show during the sending.
    contar('')
    try {
      // Set inside the `try` so that a failure to build the report or its PDF is told and cleared
      // in the same way as a failure to send.
      setAndamento({ postoId, passo: 'pdf' })
      const pdf = await pdfParaEnvio(await montar(parada))
      setAndamento({ postoId, passo: 'envio' })
      const { paraMascarado } = await enviarRelatorioDaVisitaAoCliente({ pdf, execId: exec.id, postoId })
      notify(`Relatório enviado ao cliente (${paraMascarado}).`)
    } catch (erro) {
      const falha = mensagemDaChamada(erro, 'O relatório não saiu — verifique a internet e tente de novo.')
      contar(falha)
      notify(falha, 'error')
    } finally {
      setAndamento(null)
    }
  }

  /** Pela folha de compartilhar do telefone; onde não há, o link fica copiado. */
  async function passarOLink({ postoId, postoNome }: ParadaDaRota): Promise<void> {
    setAndamento({ postoId, passo: 'link' })
    try {
      // The link goes in as a pending promise, without `await`, so `entregarTexto` is called in
      // the same turn as the tap and not after the server has replied.
      const como = await entregarTexto(
        linkValidoDaVisita(exec.id, postoId),
        `Relatório da visita de supervisão — ${postoNome}`,
      )
      // Copying leaves nothing visible on the screen, so it needs a notice.
      if (como === 'copiado') notify('Link copiado — cole na conversa com o cliente.')
    } catch (erro) {
      notify((erro as Error).message, 'error')
    } finally {
      setAndamento(null)
    }
  }

  // `naoLeu` lets the screen tell a failed reading from a route where nothing was sent, as both
  // can leave `envioDe` returning null.
  return { abrir, enviar, passarOLink, envioDe, carregando, naoLeu: !!erroAoLer, andamento, falhas }
}

export type RelatoriosDaRota = ReturnType<typeof useRelatoriosDaRota>
