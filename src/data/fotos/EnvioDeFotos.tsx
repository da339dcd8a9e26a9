/*
 * Sends the queued photos in the background and warns about those that fail, drawing nothing
 * itself. `useEnvioDaFila` receives the sender and the counter; after each run the failures still
 * in the queue are read back, filtered by what was already announced, and joined into one notice.
 */
import { useRef } from 'react'
import { useEnvioDaFila } from '@/data/offline/useEnvioDaFila'
import { temServidor } from '@/data/offline/useTemServidor'
import { pluralizar } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { enviarFotosPendentes, filaPersistente, fotosEsperandoEnvio, fotosQueNaoSubiram } from './filaDeFotos'

const quantasFotos = async () => (await fotosEsperandoEnvio()).quantas

export function EnvioDeFotos() {
  const notificar = useToast()
  // Paths already announced. A ref survives renders without causing one, and the memory ends when
  // the component unmounts.
  const ditas = useRef(new Set<string>())

  /** Quem a tirou já está noutra tela: a que não sobe, com o servidor à vista, diz-se uma vez. */
  async function enviar() {
    const { erros } = await enviarFotosPendentes()
    // Leaves before marking anything, so a failure passed over while offline can still be
    // announced later.
    if (!erros.length || !temServidor()) return
    const presas = (await fotosQueNaoSubiram()).filter(({ caminho }) => !ditas.current.has(caminho))
    if (!presas.length) return
    for (const { caminho } of presas) ditas.current.add(caminho)
    const quantas = pluralizar(presas.length, 'foto ainda não subiu', 'fotos ainda não subiram')
    // Three photos refused for the same reason show that reason once.
    const motivos = [...new Set(presas.map(({ ultimoErro }) => ultimoErro))].join('; ')
    const cuidado = filaPersistente()
      ? 'O aparelho continua a guardar'
      : 'Não feche esta página, que o aparelho está sem espaço para guardar'
    notificar(`${quantas} (${motivos}). ${cuidado}; se não resolver, avise a central.`, 'error')
  }

  useEnvioDaFila(() => void enviar(), quantasFotos)
  return null
}
