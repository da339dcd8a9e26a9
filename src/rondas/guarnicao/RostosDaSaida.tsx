/*
 * Has each crew member's face read before a mission may start. The registered faces are fetched
 * from the server, the person in charge picks a name, and AutorizacaoFacial returns a reading that
 * aceitar checks and stores with its photo. Accepted readings gather in a map by funcionarioId,
 * and the start button opens up when nobody is left. Then iniciar makes one more attempt to upload
 * the photos and passes the readings to the parent, which starts the mission.
 */
import { CircleCheck, ScanFace } from 'lucide-react'
import { useEffect, useState } from 'react'
import { enviarFotosPendentes, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { AutorizacaoFacial } from '@/data/rosto/AutorizacaoFacial'
import type { Autorizador, ResultadoDaAutorizacao } from '@/data/rosto/autorizacao'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { acaoDeEscolta } from '../escolta/acaoDeEscolta'
import type { Escolta, TripulanteDaEscolta } from '../escolta/tipos'
import { caminhoDaFotoDaEscolta } from './fotosDaEscolta'
import { mensagemDoCampo } from './mensagemDoCampo'
import { type RostoLido, recusaDoRosto } from './rostoLido'

const MAXIMO_DE_LINHAS = 30

/**
 * cadastrados stays null until an answer arrives, which is how the panel tells still loading from
 * a crew with no registered faces. Raising tentativa runs the effect again.
 */
function useRostosCadastrados(escoltaId: string) {
  const [tentativa, setTentativa] = useState(0)
  const [lidos, setLidos] = useState<readonly Autorizador[] | null>(null)
  const [erro, setErro] = useState('')
  // biome-ignore lint/correctness/useExhaustiveDependencies: cada tentativa pergunta de novo
  useEffect(() => {
    // Belongs to one run of the effect. An answer that arrives after the panel closed, or after a
    // newer attempt began, finds it true and is ignored.
    let saiu = false
    // Clears the earlier failure, so a retry shows the loading placeholder again in place of the
    // error.
    setErro('')
    acaoDeEscolta<typeof import('./servidor/rostos.acao')>({ acao: 'rostos', escoltaId }).then(
      ({ rostos }) => saiu || setLidos(rostos),
      falha => saiu || setErro(mensagemDoCampo(falha)),
    )
    return () => {
      saiu = true
    }
  }, [escoltaId, tentativa])
  return { cadastrados: lidos, erro, tentarDeNovo: () => setTentativa(n => n + 1) }
}

/**
 * aoConferir returns nothing to wait for; the parent reports progress back through iniciando.
 */
interface Props {
  missao: Escolta
  iniciando: boolean
  aoConferir: (rostos: RostoLido[]) => void
  aoFechar: () => void
}

export function RostosDaSaida({ missao, iniciando, aoConferir, aoFechar }: Props) {
  const notify = useToast()
  const { orgId, uid } = useAuth()
  const { cadastrados, erro, tentarDeNovo } = useRostosCadastrados(missao.id)
  // Lives only in this component, so closing the panel discards the readings and they must be made
  // again.
  const [lidos, setLidos] = useState<ReadonlyMap<string, RostoLido>>(new Map())
  // The person now in front of the camera; null keeps the camera panel unmounted.
  const [lendo, setLendo] = useState<TripulanteDaEscolta | null>(null)
  const [enviando, setEnviando] = useState(false)
  // Counts the whole crew, including people with no registered face. With four in the crew and
  // three read, the button says Faltam 1 and stays disabled.
  const faltam = missao.equipe.filter(({ funcionarioId }) => !lidos.has(funcionarioId)).length

  // Marks a person as checked only after the reading is accepted and the photo is in the queue, in
  // that order.
  async function aceitar(lido: ResultadoDaAutorizacao) {
    // The assertion holds because the camera panel that calls this exists only while lendo is set.
    // Clearing the state on the next line does not touch this captured value.
    const pessoa = lendo!
    setLendo(null)
    // The camera panel receives the registered faces of everyone, so the reading still has to be
    // checked against the person who was picked. A returned text is the reason for refusing, and
    // the person stays unmarked.
    const recusa = recusaDoRosto(pessoa, lido)
    if (recusa) return notify(recusa, 'error')
    const { funcionarioId } = pessoa
    const foto = caminhoDaFotoDaEscolta(
      { orgId: orgId ?? '', uid: uid ?? '', escoltaId: missao.id },
      `rosto-${funcionarioId}`,
    )
    try {
      // A failure here returns before the person is marked, so no reading is handed on with a
      // photo path the queue never received.
      await guardarFotosNaFila([{ caminho: foto, dataUrl: lido.fotoDataUrl! }])
    } catch (falha) {
      return notify(`Não consegui guardar a foto: ${motivoDoErro(falha)}.`, 'error')
    }
    // Copies the map because React compares by reference and would skip the render if the same one
    // were changed in place.
    setLidos(antes => new Map(antes).set(funcionarioId, { funcionarioId, distancia: lido.distancia, foto }))
    // A failed upload is only logged: the person is already marked and iniciar tries the queue
    // again.
    const { erros } = await enviarFotosPendentes()
    if (erros.length) console.warn('[escolta] foto do rosto ficou na fila:', erros)
  }

  async function iniciar() {
    setEnviando(true)
    try {
      // As que não subirem agora vão depois: só a fila quebrada impede a saída.
      await enviarFotosPendentes()
      // Hands over one entry for each person read, in the order in which they were accepted.
      aoConferir([...lidos.values()])
    } catch (falha) {
      notify(`As fotos não subiram: ${(falha as Error)?.message || 'sem sinal'}. Tente de novo.`, 'error')
    } finally {
      // Runs after a failure as well. After a success the button can stay disabled through
      // iniciando while the parent waits for the server.
      setEnviando(false)
    }
  }

  return (
    <Gaveta
      aberto
      comVoltar
      titulo="Confirmar a saída pelo rosto"
      alterada={lidos.size > 0}
      salvando={enviando || iniciando}
      aoFechar={aoFechar}
      rodape={
        <Botao className="min-h-12 w-full" disabled={faltam > 0 || enviando || iniciando} onClick={iniciar}>
          {enviando ? 'Enviando as fotos…' : faltam ? `Faltam ${faltam}` : 'Iniciar a missão'}
        </Botao>
      }
    >
      <div className="flex flex-col gap-4">
        <p className="text-slate-700">
          Cada pessoa da guarnição olha para a câmera. O rosto vale como assinatura de que está saindo na missão.
        </p>
        {erro && <ErroComTentar mensagem={erro} aoTentar={tentarDeNovo} />}
        {!erro && !cadastrados && <Esqueleto linhas={missao.equipe.length} altura="h-14" />}
        {cadastrados && (
          <ul className="flex flex-col divide-y divide-slate-200">
            {missao.equipe.slice(0, MAXIMO_DE_LINHAS).map(pessoa => {
              const { funcionarioId, nome } = pessoa
              // Someone without a registered face cannot be read, so the button is disabled and a
              // notice shown. As faltam still counts them, the mission cannot start from this
              // panel until they are registered and the faces are fetched again.
              const temRosto = cadastrados.some(rosto => rosto.funcionarioId === funcionarioId)
              return (
                <li key={funcionarioId} className="flex flex-col gap-2 py-3">
                  <div className="flex items-center gap-3">
                    <span className="min-w-0 flex-1 font-medium text-slate-900">{nome}</span>
                    {lidos.has(funcionarioId) ? (
                      <span className="flex items-center gap-1.5 text-emerald-800">
                        <CircleCheck aria-hidden size={18} /> Conferido
                      </span>
                    ) : (
                      <Botao
                        variante="secundario"
                        className="min-h-12"
                        icone={<ScanFace aria-hidden size={18} />}
                        aria-label={`Ler rosto de ${nome}`}
                        disabled={!temRosto}
                        onClick={() => setLendo(pessoa)}
                      >
                        Ler rosto
                      </Botao>
                    )}
                  </div>
                  {!temRosto && <Aviso>Sem rosto cadastrado — o RH cadastra na ficha. Fale com a central.</Aviso>}
                </li>
              )
            })}
          </ul>
        )}
      </div>
      {lendo && (
        <AutorizacaoFacial
          titulo={`Rosto de ${lendo.nome}`}
          subtitulo="Olhe para a câmera, com o rosto inteiro na moldura."
          comFoto
          autorizadores={cadastrados ?? []}
          aoConfirmar={lido => void aceitar(lido)}
          aoCancelar={() => setLendo(null)}
        />
      )}
    </Gaveta>
  )
}
