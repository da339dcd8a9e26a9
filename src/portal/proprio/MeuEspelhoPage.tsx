/*
 * Identifies a person by face and shows that person's time record for a month. The camera hands a
 * descriptor to `ler`, which sends it with the month to the server function; the answer goes into
 * `visto`, and having it switches the page from the camera to the record. The descriptor is kept
 * beside the answer, so another month can be asked for without a new photograph. Closing, by
 * button or by timer, clears `visto` and raises the `visita` counter, which makes a pending answer
 * count as belonging to an earlier visit.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useCallback, useEffect, useRef, useState } from 'react'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { MolduraDaSelfie } from '@/data/rosto/MolduraDaSelfie'
import { guiarSelfieViva } from '@/data/rosto/selfieViva'
import { useCapturaSelfie } from '@/data/rosto/useCapturaSelfie'
import { primeiroNome } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { PaginaDoLink } from '@/data/ui/pagina/PaginaDoLink'
import { useAuth } from '@/sessao/contexto'
import { useNavegar } from '@/shell/inicio/navegar'
import { ListaDeDias } from '../ponto/ListaDeDias'
import { MudarDeMes } from '../ponto/MudarDeMes'
import type { PontoNoPortal } from '../ponto/pontoDoMes'
import { porQueNaoHaFicha } from './semFicha'
import type { MeuEspelho } from './servidor/meuEspelho.funcao'

const lerMeuEspelho = noServidor<typeof import('./servidor/meuEspelho.funcao')>('meuEspelho')

/** O aparelho é de todos: a pessoa seguinte não pode achar aberto o ponto desta. */
const ESQUECE_EM_MS = 60_000
const MESES_PARA_TRAS = 12

/**
 * `mes` is the month that was asked for, stored together with its answer, so the month picker and
 * the figures change at the same moment.
 */
interface Visto extends MeuEspelho {
  mes: Mes
  descriptor: number[]
}

interface PropsDaCamera {
  aoLer: (descriptor: number[]) => void
  ocupada: boolean
  /** Com a conta de uma pessoa só se vê o ponto dela; num aparelho de todos, a fotografia de um colega abriria o dele. */
  deTodos: boolean
}

function Camera({ aoLer, ocupada, deTodos }: PropsDaCamera) {
  // The guide is handed over on the shared device alone; with a personal account the hook receives
  // undefined.
  const guiar = deTodos ? guiarSelfieViva : undefined
  const captura = useCapturaSelfie(({ descriptor }) => aoLer(Array.from(descriptor)), guiar)
  const { iniciar, erro } = captura
  // Starts the capture on mount, without a tap. `void` drops what `iniciar` returns, because React
  // takes an effect's return value for its cleanup function.
  useEffect(() => void iniciar(), [iniciar])
  return (
    <>
      <MolduraDaSelfie estado={captura} cor="var(--color-marca-600)" />
      <p className="text-center text-sm text-slate-600">O rosto só diz quem é você: a imagem não fica guardada.</p>
      {(erro || ocupada) && (
        <Botao className="self-center" disabled={ocupada} onClick={() => void iniciar()}>
          {ocupada ? 'Procurando o seu ponto…' : 'Tentar de novo'}
        </Botao>
      )}
    </>
  )
}

/**
 * A figure whose minutes are undefined loses its card, while 0 keeps it. With no `totais` and a
 * `saldoMin` of 90, the result is the bank of hours and "Dias para olhar", which is counted from
 * the days and is there even at 0.
 */
function numerosDoMes({ totais, banco, dias }: PontoNoPortal): [rotulo: string, valor: string][] {
  const horas: [string, number | undefined][] = [
    ['Trabalhadas', totais?.trabalhadoMin],
    ['Da sua escala', totais?.previstoMin],
    ['Extras', totais?.extraMin],
    ['Horas a menos', totais?.faltaMin],
    ['Banco de horas', banco?.saldoMin],
  ]
  return [
    ...horas.flatMap(([rotulo, minutos]): [string, string][] =>
      minutos === undefined ? [] : [[rotulo, duracaoEmHoras(minutos)]],
    ),
    ['Dias para olhar', String(dias.filter(({ pedeAtencao }) => pedeAtencao).length)],
  ]
}

const Numeros = ({ ponto }: { ponto: PontoNoPortal }) => (
  <dl className="grid grid-cols-2 gap-2 sm:grid-cols-3">
    {numerosDoMes(ponto).map(([rotulo, valor]) => (
      <div key={rotulo} className="flex flex-col-reverse rounded-xl border border-slate-200 p-3">
        <dt className="text-xs font-medium tracking-wide text-slate-600 uppercase">{rotulo}</dt>
        <dd className="text-2xl font-semibold text-slate-900 tabular-nums">{valor}</dd>
      </div>
    ))}
  </dl>
)

export function MeuEspelhoPage() {
  const { role, profile } = useAuth()
  const navegar = useNavegar()
  const [visto, setVisto] = useState<Visto | null>(null)
  // Used as the key of `Camera`: raising it mounts a new one, whose mount effect starts the
  // capture again.
  const [vez, setVez] = useState(0)
  // A câmera não volta sozinha: reconheceria quem acabou de fechar, e deixaria o ponto dela aberto para o seguinte.
  const [fechado, setFechado] = useState(false)
  // A ref and not state, because `ler` must read the value current after its wait, not the one
  // from the render that started it.
  const visita = useRef(0)
  const { gravar, gravando } = useGravacao()
  const atual = diaDeHoje().slice(0, 7)

  // The empty dependency list keeps this function the same between renders; otherwise each render
  // would restart the timer below.
  const fechar = useCallback(() => {
    visita.current++
    setVisto(null)
    setFechado(true)
  }, [])
  // The minute counts from the last change of `visto`, not from the last touch. A month changed at
  // 50 s and answered at 52 s gives a new full minute, so the record closes at 112 s.
  useEffect(() => {
    if (!visto) return
    const esquecer = setTimeout(fechar, ESQUECE_EM_MS)
    return () => clearTimeout(esquecer)
  }, [visto, fechar])

  const ler = (descriptor: number[], mes: Mes) =>
    gravar(async () => {
      // Taken before the wait. If the visit is 3 here and the person closes meanwhile, the counter
      // reads 4 and the answer is dropped. A failed change of month leaves `visto` alone, so the
      // month already open stays on screen.
      const desta = visita.current
      try {
        const lido = await lerMeuEspelho({ descriptor, mes })
        // A resposta que chega depois de a pessoa fechar não reabre o ponto dela.
        if (desta === visita.current) setVisto({ ...lido, mes, descriptor })
        else setVez(antes => antes + 1)
      } catch (falha) {
        // A câmera parou ao entregar o rosto: outra tentativa a liga de novo.
        setVez(antes => antes + 1)
        // Thrown again so that `gravar` sees the failure; swallowed here, the run would end like a
        // successful one.
        throw falha
      }
      return null
    }, 'ler o seu ponto')

  const noRelogio = role === 'Dispositivo'
  const sair = (
    <Botao variante="secundario" onClick={() => navegar(noRelogio ? '/relogio' : '/app')}>
      {noRelogio ? 'Voltar ao relógio' : 'Voltar'}
    </Botao>
  )
  // The shared device goes through without a `funcionarioId`, since there the face says whose
  // record to read. A personal account without one stops here, before the camera is mounted.
  if (!noRelogio && !profile?.funcionarioId)
    return (
      <PaginaDoLink titulo="Meu espelho">
        <p>{porQueNaoHaFicha(profile)}</p>
        {sair}
      </PaginaDoLink>
    )
  if (!visto)
    return (
      <PaginaDoLink titulo="Meu espelho" apoio="Olhe para a câmera para ver o seu ponto do mês.">
        {fechado ? (
          <Botao onClick={() => setFechado(false)}>Ver o meu ponto</Botao>
        ) : (
          <Camera key={vez} deTodos={noRelogio} ocupada={gravando} aoLer={descriptor => void ler(descriptor, atual)} />
        )}
        {sair}
      </PaginaDoLink>
    )
  const { nome, ponto, avisos, mes, descriptor } = visto
  // `toReversed` makes a copy, so the list held in state keeps its order while the screen starts
  // from its last day.
  return (
    <PaginaDoLink titulo={`Olá, ${primeiroNome(nome)}`} apoio="Esta tela se fecha sozinha em um minuto.">
      <MudarDeMes
        mes={mes}
        mudar={novo => void ler(descriptor, novo)}
        de={mesAnterior(atual, MESES_PARA_TRAS)}
        ate={atual}
      />
      {avisos.map(aviso => (
        <Aviso key={aviso}>{aviso}</Aviso>
      ))}
      <Numeros ponto={ponto} />
      {ponto.dias.length ? <ListaDeDias dias={ponto.dias.toReversed()} /> : <p>Nada neste mês ainda.</p>}
      <div className="flex flex-wrap gap-2">
        <Botao onClick={fechar}>Fechar o meu ponto</Botao>
        {sair}
      </div>
    </PaginaDoLink>
  )
}
