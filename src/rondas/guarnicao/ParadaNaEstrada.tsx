/*
 * Asks why the vehicle stopped and registers the stop with a single tap. Each entry of
 * MOTIVOS_DA_PARADA becomes a button, and parar records its key while showing and speaking its
 * label.
 */
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Botao } from '@/data/ui/pagina/Botao'
import { MOTIVOS_DA_PARADA } from '../escolta/vocabulario'
import { falar } from '../fazer/voz'
import { fraseDoRegistro, type NaEstrada, registrarNaEstrada } from './naEstrada'

export function ParadaNaEstrada({ aoFechar, ...naEstrada }: NaEstrada & { aoFechar: () => void }) {
  const { gravar, gravando } = useGravacao({ frase: fraseDoRegistro })

  // motivo is the key that goes into the event; nome is only for people, in the label, the voice
  // and the messages.
  async function parar(motivo: string, nome: string) {
    const registrou = await gravar(async () => {
      // Resolves to false when the stop is only kept on the device, which still counts as
      // registered and picks the other message.
      const chegou = await registrarNaEstrada(
        naEstrada,
        { tipo: 'parada', motivo },
        {
          rotulo: `Parada (${nome})`,
          recusa: 'O sistema recusou a parada. Avise a central pelo rádio ou telefone.',
        },
      )
      falar(`Parada registrada: ${nome}.`)
      return chegou
        ? `Parada registrada: ${nome}.`
        : `Parada guardada no aparelho (${nome}). Ela sobe sozinha quando o sinal voltar.`
    })
    // A failed record leaves the reasons on screen, so the person can tap again.
    if (registrou) aoFechar()
  }

  return (
    <Gaveta aberto comVoltar titulo="Por que parou?" salvando={gravando} aoFechar={aoFechar}>
      <div className="flex flex-col gap-3">
        {Object.entries(MOTIVOS_DA_PARADA).map(([motivo, nome]) => (
          <Botao
            key={motivo}
            variante="secundario"
            className="min-h-14 w-full text-base"
            disabled={gravando}
            onClick={() => void parar(motivo, nome)}
          >
            {nome}
          </Botao>
        ))}
      </div>
    </Gaveta>
  )
}
