import { useCallback, useEffect, useState } from 'react'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import {
  aoMudarAFila,
  type DocumentoNaFilaDoAlmox,
  descartarDaFila,
  documentosEsperando,
  enviarDocumentosPendentes,
} from '../saldos/filaDeDocumentos'
import { quantosPorExtenso } from '../saldos/quantidades'

/** Os documentos que esperam neste aparelho; saem sozinhos enquanto esta tela está aberta e o servidor responde. */
export function useFilaDoAlmoxarifado() {
  const temServidor = useTemServidor()
  const notificar = useToast()
  const [fila, setFila] = useState<Awaited<ReturnType<typeof documentosEsperando>>>({ esperando: [], recusados: [] })

  useEffect(() => {
    let fechada = false
    const reler = () => void documentosEsperando().then(lida => !fechada && setFila(lida))
    reler()
    const parar = aoMudarAFila(reler)
    return () => {
      fechada = true
      parar()
    }
  }, [])

  const enviar = useCallback(async () => {
    const aceitos = await enviarDocumentosPendentes()
    if (aceitos) notificar(`${quantosPorExtenso(aceitos, 'documento enviado', 'documentos enviados')} ao almoxarifado.`)
  }, [notificar])

  useEffect(() => {
    if (temServidor) void enviar()
  }, [temServidor, enviar])

  return { ...fila, enviar, temServidor }
}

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
  const { esperando, recusados, enviar, temServidor } = useFilaDoAlmoxarifado()
  return (
    <>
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
            <Botao variante="escritorio" onClick={() => descartar(recusado)}>
              Descartar
            </Botao>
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
