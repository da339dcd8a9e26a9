/*
 * Offers a button with the number of passages that have a photo, and reads the photos themselves
 * when it is pressed. One state drives the window: `abrir` sets it to 'lendo', and `acabar`
 * replaces that with the photos or with 'falhou'. The retry button calls the same `abrir`, so a
 * second attempt goes through the same steps.
 */
import { onde } from '@nuvem/cliente/banco'
import { Camera, LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import { diaEMes, horaComSegundos } from '@/data/calendario/textos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import type { FotoRonda } from '../../tipos'
import { confirmacaoDoPonto } from '../confirmacaoDoPonto'
import type { RondaSemTrilha } from '../rondaSemTrilha'

interface Props {
  execucao: RondaSemTrilha
  /** O cliente só pode pedir as suas. */
  clienteId?: string
}

/**
 * An empty array is a result of its own: the read went well but no photo has arrived. It gets a
 * different message from 'falhou', and no retry button.
 */
type Leitura = 'lendo' | 'falhou' | FotoRonda[]

export function FotosDaVolta({ execucao, clienteId }: Props) {
  // Null means the window is closed, and `acabar` relies on it: `antes && leitura` keeps null as
  // null.
  const [aberta, setAberta] = useState<Leitura | null>(null)
  // Counted from the passages of the execution, not from the photo collection, so the button can
  // show 3 while fewer photos have been read.
  const comFoto = execucao.passagens.filter(({ fotoId }) => fotoId)
  if (!comFoto.length) return null

  // Quem fechou a janela enquanto se lia não a quer de volta.
  const acabar = (leitura: Leitura) => setAberta(antes => antes && leitura)
  async function abrir() {
    setAberta('lendo')
    try {
      // With `clienteId` the query itself is limited to that client, besides the execution.
      // Without it the second filter is left out altogether, instead of comparing with undefined.
      const filtros = [
        onde('execucaoId', '==', execucao.id),
        ...(clienteId ? [onde('clienteId', '==', clienteId)] : []),
      ]
      const fotos = await lerUmaVez('rondas_fotos', ...filtros)
      // Oldest first by `em`; `toSorted` sorts a copy and leaves the list that was read as it
      // came.
      acabar(fotos.toSorted((a, b) => (a.em < b.em ? -1 : 1)))
    } catch (erro) {
      // The failure ends here and becomes state, so the click handler does not reject and the
      // window can offer another attempt.
      console.warn('[ronda] fotos da volta', erro)
      acabar('falhou')
    }
  }

  // A photo knows its point but not how it was confirmed, so this comes from the first passage
  // with the same checkpoint. If there is none the result is undefined, and the caption's
  // `filter(Boolean)` drops it together with its separator.
  const comoSeConfirmou = (pontoId: string) => {
    const passagem = execucao.passagens.find(({ checkpointId }) => checkpointId === pontoId)
    return passagem && confirmacaoDoPonto(passagem)
  }

  return (
    <>
      <Botao variante="fantasma" icone={<Camera aria-hidden size={16} />} onClick={abrir}>
        Fotos dos pontos {comFoto.length}
      </Botao>
      <Janela
        open={aberta !== null}
        aoFechar={() => setAberta(null)}
        size="xl"
        title={`Fotos dos pontos — ${execucao.rondaNome}`}
      >
        {aberta === 'lendo' && (
          <p className="flex items-center gap-2 text-sm text-slate-600">
            <LoaderCircle aria-hidden size={16} className="animate-spin motion-reduce:animate-none" /> Abrindo as fotos…
          </p>
        )}
        {aberta === 'falhou' && (
          <Aviso
            gravidade="impede"
            acoes={
              <Botao variante="secundario" onClick={abrir}>
                Tentar de novo
              </Botao>
            }
          >
            Não foi possível abrir as fotos agora. Tente de novo em instantes.
          </Aviso>
        )}
        {Array.isArray(aberta) && !aberta.length && (
          <p className="text-sm text-slate-600">
            As fotos ainda não chegaram — o celular pode estar sem internet. Elas sobem sozinhas quando a rede voltar.
          </p>
        )}
        {Array.isArray(aberta) && aberta.length > 0 && (
          <ul className="grid gap-4 sm:grid-cols-2">
            {aberta.map(({ id, foto, pontoNome, em, guardaNome, checkpointId }) => (
              <li key={id}>
                <img src={foto} alt={`Foto do ponto ${pontoNome}`} loading="lazy" className="w-full rounded-lg" />
                <p className="mt-1 text-sm font-medium text-slate-900">{pontoNome}</p>
                <p className="text-xs text-slate-600">
                  {[`${diaEMes(em)} ${horaComSegundos(em)}`, guardaNome, comoSeConfirmou(checkpointId)]
                    .filter(Boolean)
                    .join(' · ')}
                </p>
              </li>
            ))}
          </ul>
        )}
      </Janela>
    </>
  )
}
