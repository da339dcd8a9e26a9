/*
 * Shows the documents held on this device, split between those waiting for a connection and those
 * refused. `useFilaDoAlmoxarifado` reads the queue on mount and again on each change notice, so
 * the buttons here do not update the list themselves. Sending goes through `useEnviarDocumentos`;
 * a refused document is first put through `tentarDeNovo`, or discarded after confirmation.
 */
import { useEffect, useState } from 'react'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import {
  aoMudarAFila,
  type DocumentoNaFilaDoAlmox,
  descartarDaFila,
  documentosEsperando,
  tentarDeNovo,
} from '../saldos/filaDeDocumentos'
import { quantosPorExtenso } from '../saldos/quantidades'
import { PorLancar } from './PorLancar'
import { useEnviarDocumentos } from './useEnviarDocumentos'

/** Os documentos que esperam neste aparelho. */
function useFilaDoAlmoxarifado() {
  // Starts empty, so neither notice flashes before the first reading finishes.
  const [fila, setFila] = useState<Awaited<ReturnType<typeof documentosEsperando>>>({ esperando: [], recusados: [] })

  useEffect(() => {
    // The reading is asynchronous and may finish after unmounting; this flag makes that late
    // result be ignored.
    let fechada = false
    const reler = () => void documentosEsperando().then(lida => !fechada && setFila(lida))
    reler()
    // The subscription lasts as long as the component; without the cleanup below, a closed screen
    // would go on reading the queue.
    const parar = aoMudarAFila(reler)
    return () => {
      fechada = true
      parar()
    }
  }, [])

  return fila
}

/**
 * The queue is touched only after a yes, since discarding drops a document that never reached the
 * stock.
 */
async function descartar({ chave, rotulo }: DocumentoNaFilaDoAlmox): Promise<void> {
  const sim = await pedirConfirmacao({
    titulo: 'Descartar este documento?',
    tom: 'perigo',
    mensagem: `${rotulo}\n\nEle não entrou no estoque, e sai deste aparelho sem ser gravado.`,
    confirmar: 'Descartar',
  })
  if (sim) await descartarDaFila(chave)
}

/** Nada, quando nada espera. */
export function FilaDoAlmoxarifado() {
  const { esperando, recusados } = useFilaDoAlmoxarifado()
  // Without a server, sending and retrying are hidden, but a refused document can still be
  // discarded.
  const temServidor = useTemServidor()
  const enviar = useEnviarDocumentos()
  return (
    <>
      <PorLancar />
      {esperando.length > 0 && (
        <Aviso
          gravidade="atencao"
          papel="status"
          acoes={
            temServidor && (
              <Botao variante="escritorio" onClick={enviar}>
                Enviar agora
              </Botao>
            )
          }
        >
          <b>{quantosPorExtenso(esperando.length, 'documento espera', 'documentos esperam')} a internet.</b> Está
          guardado neste aparelho e sai sozinho quando o sinal voltar.
          <ul className="mt-1">
            {esperando.map(({ chave, rotulo }) => (
              <li key={chave}>{rotulo}</li>
            ))}
          </ul>
        </Aviso>
      )}
      {recusados.map(recusado => (
        <Aviso
          key={recusado.chave}
          gravidade="impede"
          papel="alert"
          acoes={
            <>
              {temServidor && (
                <Botao variante="escritorio" onClick={() => tentarDeNovo(recusado).then(enviar)}>
                  Tentar de novo
                </Botao>
              )}
              <Botao variante="escritorio" onClick={() => descartar(recusado)}>
                Descartar
              </Botao>
            </>
          }
        >
          <b>Não entrou no estoque:</b> {recusado.rotulo}
          <br />
          {recusado.recusa}
        </Aviso>
      ))}
    </>
  )
}
