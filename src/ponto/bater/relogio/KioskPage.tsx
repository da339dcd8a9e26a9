/*
 * Turns a paired device into a time clock. The page takes the device id from the signed-in profile
 * or from the binding kept on the device, and sends anyone without one to the root route. With an
 * id, a single component loads the clock data and the face models, then swaps between the resting
 * screen, the attendance flow and a panel for waiting or failure. Attendance begins from the
 * resting screen and ends through two callbacks, one of which leaves a phrase to show at rest.
 */
import { useEffect, useState } from 'react'
import { Navigate } from 'react-router'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { prepararPalpebras } from '@/data/rosto/palpebras'
import { useModelosDoRosto } from '@/data/rosto/useModelosDoRosto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { vinculoDoAparelho } from '@/shell/aparelho/vinculo'
import { useNavegar } from '@/shell/inicio/navegar'
import { useSalas } from '@/shell/inicio/salas'
import { DescansoDoRelogio, HoraDoRelogio, MolduraDoRelogio } from '../../aparencia/TelaDoRelogio'
import { useAparencia } from '../../aparencia/useAparencia'
import { useFraseDoDescanso } from '../useFraseDoDescanso'
import { AtendimentoNoRelogio } from './AtendimentoNoRelogio'
import { AvisoDoRelogio, BotaoDoRelogio } from './pecas'
import { postosDoAparelho } from './relogio'
import { useRelogio } from './useRelogio'
import { useVigiaDoRelogio } from './useVigiaDoRelogio'

function BotaoDoEspelho() {
  const navegar = useNavegar()
  if (!useSalas().lugares.meuEspelho) return null
  return <BotaoDoRelogio onClick={() => navegar('/meu-espelho')}>Meu espelho</BotaoDoRelogio>
}

function RelogioPareado({ dispositivoId }: { dispositivoId: string }) {
  const { aparelho, relogio, rostos, erro } = useRelogio(dispositivoId)
  const aparencia = useAparencia(aparelho?.aparenciaId)
  const modelos = useModelosDoRosto()
  const online = useTemServidor()
  const [atendendo, atender] = useState(false)
  // One Map for as long as this component lives, never replaced: AtendimentoNoRelogio is mounted
  // afresh for each attendance, yet receives this same Map.
  const [recentes] = useState(() => new Map<string, number>())
  const [porQueNaoBateu, dizer] = useFraseDoDescanso()
  useVigiaDoRelogio(dispositivoId, modelos.erro)
  // Numa linha fraca, vêm depois do que reconhece.
  useEffect(() => {
    if (modelos.prontos) prepararPalpebras()
  }, [modelos.prontos])
  // If both loads fail, the text shown is the one from the models, while the retry button goes by
  // erro and reloads the whole page, which starts both again.
  const falha = modelos.erro || (erro && mensagemDeErro(erro, 'carregar os dados do relógio'))

  const comecar = () => {
    // Clears the phrase of the previous attempt, so that it does not reappear when this attendance
    // ends.
    dizer('')
    atender(true)
  }

  const miolo = () => {
    // falha is only looked at past this branch: an error that arrives while the clock data and the
    // models are in hand does not interrupt an attendance.
    if (relogio && modelos.prontos)
      return atendendo ? (
        <AtendimentoNoRelogio
          relogio={relogio}
          rostos={rostos}
          aparencia={aparencia}
          recentes={recentes}
          aoDescansar={() => atender(false)}
          aoDesistir={porQue => {
            dizer(porQue)
            atender(false)
          }}
        />
      ) : (
        <>
          <DescansoDoRelogio aparencia={aparencia} aoComecar={comecar} />
          {porQueNaoBateu && <AvisoDoRelogio>{porQueNaoBateu}</AvisoDoRelogio>}
        </>
      )
    return (
      <>
        <HoraDoRelogio hora={aparencia.hora} />
        {falha ? (
          <>
            <AvisoDoRelogio>{falha}</AvisoDoRelogio>
            <BotaoDoRelogio onClick={erro ? () => location.reload() : modelos.tentarDeNovo}>
              Tentar de novo
            </BotaoDoRelogio>
          </>
        ) : (
          <p role="status" className="animate-pulse py-5 text-xl text-(--textoSuave)">
            {relogio ? 'Preparando o reconhecimento…' : 'Abrindo o relógio…'}
          </p>
        )}
      </>
    )
  }

  return (
    <main className="h-dvh">
      <MolduraDoRelogio
        aparencia={aparencia}
        cliente={relogio?.cliente.nome}
        posto={
          relogio
            ? postosDoAparelho(relogio)
                .map(({ nome }) => nome)
                .join(', ')
            : undefined
        }
        online={online}
        acoes={aparencia.mostrar.espelho && !atendendo && <BotaoDoEspelho />}
      >
        {miolo()}
      </MolduraDoRelogio>
    </main>
  )
}

export function KioskPage() {
  const { profile } = useAuth()
  // The binding is read only when the profile carries no id. Another role gives false, which ends
  // in the redirect just as a missing id does.
  const dispositivoId = profile?.role === 'Dispositivo' && (profile.dispositivoId ?? vinculoDoAparelho()?.dispositivoId)
  return dispositivoId ? <RelogioPareado dispositivoId={dispositivoId} /> : <Navigate to="/" replace />
}
