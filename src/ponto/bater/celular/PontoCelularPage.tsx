/*
 * Shows the phone's clocking page: a card that moves between problem, rest and attendance, beside
 * a list of recent clockings that serves as the receipt. The readings are gathered into one
 * celular object, which filters the faces this phone may attend and then goes down to the
 * attendance. The page keeps what must outlive a single attendance: who clocked recently and why
 * the last attempt failed. Starting needs both the face models and the readings to be ready.
 */
import { ScanFace } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { juntarLeituras, porQueNaoAparece } from '@/data/leituras/estado'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { useModelosDoRosto } from '@/data/rosto/useModelosDoRosto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { agoraDoRelogio } from '@/shell/aparelho/horaDoRelogio'
import { useFraseDoDescanso } from '../useFraseDoDescanso'
import { AtendimentoNoCelular } from './AtendimentoNoCelular'
import { rostosDosPostosVistos } from './baterPeloCelular'
import { UltimasBatidas } from './UltimasBatidas'
import { useLeiturasDaBatida } from './useLeiturasDaBatida'

/**
 * Applies to the list of the whole phone; a person's own list is shown as it comes.
 */
const BATIDAS_A_VISTA = 12

export function PontoCelularPage() {
  const { user, profile, ator } = useAuth()
  const modelos = useModelosDoRosto()
  const temServidor = useTemServidor()
  const { propria, rostos, escalas, postos, turnos, doAparelho, minhas } = useLeiturasDaBatida()
  const [atendendo, atender] = useState(false)
  const ultimas = useRef<HTMLElement>(null)
  // Kept in state and never replaced, so the same map passes from one attendance to the next.
  // Writing to it does not redraw the page.
  const [recentes] = useState(() => new Map<string, number>())
  const [porQueNaoBateu, dizer] = useFraseDoDescanso()

  // Sem a lotação e o posto, a batida passaria por fora da cerca. Pelos turnos só se espera com o servidor por perto: ninguém deixa de
  // bater por faltar a cópia deles.
  const { carregando: faltaLer, erro } = juntarLeituras(rostos, escalas, postos)
  const carregando = faltaLer || (temServidor && turnos.carregando)
  const celular = useMemo(
    () => ({
      uid: user?.uid,
      escalas: escalas.data,
      postos: postos.data,
      turnos: turnos.data,
      batidasDoAparelho: doAparelho.data,
    }),
    [user?.uid, escalas.data, postos.data, turnos.data, doAparelho.data],
  )
  // True for someone who clocks others in but may see just some posts. A person who clocks for
  // themselves is not filtered here.
  const limitado = !propria && !!ator && limitesDaPessoa('postos', ator).length > 0
  // With neither the server nor a readable clock, the phone cannot tell which shifts are running,
  // and the filter below then lets every face through.
  const semHora = !temServidor && Number.isNaN(agoraDoRelogio())
  const atendidos = useMemo(
    () => (limitado ? rostosDosPostosVistos(rostos.data, celular, profile?.funcionarioId, semHora) : rostos.data),
    [limitado, rostos.data, celular, profile?.funcionarioId, semHora],
  )

  const comecar = () => {
    // Clears the previous reason, so an old failure does not stay on screen after a new attempt.
    dizer('')
    atender(true)
  }

  // The order of the checks decides what is seen. A reading error comes before the empty notice,
  // since missing data would otherwise look like a missing face, and that notice waits until
  // loading has ended. The models' error comes before the attendance, which cannot work without
  // them.
  const miolo = () => {
    if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'carregar o ponto')} />
    if (!carregando && !atendidos.length)
      return (
        <Vazio
          icone={<ScanFace />}
          titulo={porQueNaoAparece(
            { semCopia: !temServidor },
            propria ? 'o seu rosto' : 'o rosto de quem bate',
            propria ? 'Seu rosto ainda não foi cadastrado' : 'Nenhum rosto cadastrado',
          )}
          dica={temServidor && 'O RH faz o cadastro em Colaboradores, no botão Biometria facial.'}
        />
      )
    if (modelos.erro) return <ErroComTentar mensagem={modelos.erro} aoTentar={modelos.tentarDeNovo} />
    if (atendendo)
      return (
        <AtendimentoNoCelular
          celular={celular}
          rostos={atendidos}
          recentes={recentes}
          aoParar={() => atender(false)}
          aoBater={() => {
            atender(false)
            // The section can take focus thanks to its tabIndex of -1, and it is mounted in every
            // state of the card. Focus tells screen readers where the result is, without making
            // the page jump.
            ultimas.current?.focus({ preventScroll: true })
          }}
          aoDesistir={porQue => {
            // The reason is stored here because the attendance disappears with the next line and
            // could not show it itself.
            dizer(porQue)
            atender(false)
          }}
        />
      )
    const pronto = modelos.prontos && !carregando
    return (
      <>
        <ScanFace aria-hidden size={56} strokeWidth={1.25} className="mt-2 text-marca-600" />
        <p className="text-sm text-slate-600">
          {propria ? 'Olhe para a câmera' : 'Aponte a câmera para quem vai bater'} e escolha a batida.
        </p>
        {porQueNaoBateu && (
          <p role="alert" className="w-full rounded-md bg-red-50 px-4 py-3 font-medium text-balance text-red-800">
            {porQueNaoBateu}
          </p>
        )}
        <Botao className="min-h-14! w-full text-base!" disabled={!pronto} onClick={comecar}>
          {pronto ? 'Bater ponto' : 'Preparando o reconhecimento…'}
        </Botao>
      </>
    )
  }

  return (
    <Pagina>
      <TituloDaPagina titulo="Bater ponto" subtitulo="Com o rosto e o local, mesmo sem internet." />
      <div className="grid max-w-4xl items-start gap-4 md:grid-cols-2">
        <Cartao className="flex flex-col items-center gap-4 text-center">{miolo()}</Cartao>
        {/* Faz de comprovante: quem acabou de bater fica nela. */}
        <section ref={ultimas} tabIndex={-1} aria-label="Últimas batidas" className="outline-none">
          {propria
            ? minhas && <UltimasBatidas titulo="Suas últimas batidas" batidas={minhas} />
            : !doAparelho.carregando && (
                <UltimasBatidas
                  titulo="Últimas batidas neste celular"
                  batidas={doAparelho.data.slice(0, BATIDAS_A_VISTA)}
                />
              )}
        </section>
      </div>
    </Pagina>
  )
}
