/*
 * Traces commuting routes for a batch of people and writes each one to the person's ficha. The
 * hook turns lines into people to route, then hands rotearEmLote two callbacks: tracar, which asks
 * for routes and picks the best by fare, and aplicar, which saves it. Both look the ficha up at
 * the moment they run, because the base can change while the batch is going. Progress and the
 * running flag are state for the screen; the stop signal is a ref.
 */
import { useEffect, useRef, useState } from 'react'
import type { Funcionario } from '@/cadastro/tipos'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { useAuth } from '@/sessao/contexto'
import { lugarNoMes } from '../../pedidos/lugarNoMes'
import { diaDaCompetencia } from '../../transporte/cartoes'
import { custoDiaDaRota } from '../../transporte/cobrancas'
import { enderecoDaPessoa, temCerca } from '../../transporte/ficha/rotaDoVale'
import { integracoesDaPessoa } from '../../transporte/integracoes'
import { instanteDeChegada, melhorRota, tracarRotaTransporte } from '../../transporte/rotaTransporte'
import { normalizarValeTransporte, registrosDe } from '../../transporte/valeTransporte'
import type { MesEmCompra } from '../propostas'
import type { LinhaDaCentral } from './pendencias'
import {
  type ComDestino,
  type PessoaARotear,
  type ProgressoDaRoteirizacao,
  type RotaTracada,
  resumoDaRoteirizacao,
  rotearEmLote,
  valeComARota,
} from './roteirizacao'

// Cada consulta ao serviço de rotas é cobrada.
const CHAMADAS_POR_VEZ = 400
const ENTRADA_PADRAO = '08:00'

/**
 * Returned as a fixed pair so that callers can spread it as the last two arguments of melhorRota
 * and custoDiaDaRota; both then price with the same fares.
 */
export function tarifasDaPessoa(func: Funcionario, { base, competencia }: MesEmCompra) {
  const { tarifasVT = [], integracoesVT = [] } = base.noMes(competencia).config
  return [tarifasVT, integracoesDaPessoa(integracoesVT, func, diaDaCompetencia(competencia), base.baseLegal)] as const
}

/**
 * destino stays null unless the post has both coordinates and a fence. An entry time that
 * minutosDoHorario cannot read, such as the empty text of someone without a schedule, becomes
 * 08:00.
 */
function pessoaARotear({ func, compra }: LinhaDaCentral, { base, competencia }: MesEmCompra): PessoaARotear {
  const { escala, posto } = lugarNoMes(base, func, competencia)
  const entrada = escala?.horaEntrada ?? ''
  return {
    id: func.id,
    nome: func.nome,
    endereco: enderecoDaPessoa(func),
    destino: posto?.geo && temCerca(posto) ? { lat: posto.geo.lat, lng: posto.geo.lng, nome: posto.nome } : null,
    horaEntrada: minutosDoHorario(entrada) === null ? ENTRADA_PADRAO : entrada,
    temComposicao: compra.vt.origemValor === 'rota',
  }
}

export function useRoteirizacao(mes: MesEmCompra) {
  const notify = useToast()
  const { profile } = useAuth()
  const [progresso, setProgresso] = useState<ProgressoDaRoteirizacao | null>(null)
  const [rodando, setRodando] = useState(false)
  const [ensaio, setEnsaio] = useState(false)
  // A ref and not state: the batch keeps the closures of the render that started it, and only a
  // ref lets them see a later stop.
  const parado = useRef(false)
  // O lote demora: grava-se sobre a ficha de agora, e não sobre a de quando ele começou.
  const fichas = useRef(mes.base.funcionarios)
  // No dependency list, so the ref is refreshed after every render.
  useEffect(() => {
    fichas.current = mes.base.funcionarios
  })
  // Leaving the screen raises the same stop signal as parar.
  useEffect(
    () => () => {
      parado.current = true
    },
    [],
  )

  // Throwing here keeps a route from being traced or saved for a ficha that has left the base.
  function fichaDe({ id }: PessoaARotear): Funcionario {
    const ficha = fichas.current.find(func => func.id === id)
    if (!ficha) throw new Error('a ficha não existe mais')
    return ficha
  }

  async function tracar(pessoa: ComDestino): Promise<RotaTracada | null> {
    const { rotas, ensaio = false } = await tracarRotaTransporte({
      origem: pessoa.endereco,
      destinoLat: pessoa.destino.lat,
      destinoLng: pessoa.destino.lng,
      chegadaISO: instanteDeChegada(hoje(), pessoa.horaEntrada),
    })
    setEnsaio(ensaio)
    // Looked up after the wait for the routes, so fares and current trechos come from the latest
    // ficha.
    const ficha = fichaDe(pessoa)
    const tarifas = tarifasDaPessoa(ficha, mes)
    const melhor = melhorRota(rotas, ...tarifas)
    // When melhorRota finds nothing, that empty result is returned as it is. chegouTarde is true
    // when the ficha's present trechos already cost more than zero a day, that is, a priced route
    // is there before this one.
    return (
      melhor && {
        ...melhor,
        valorDiaCentavos: melhor.custoDiaCentavos,
        incompleta: melhor.semTarifa > 0,
        chegouTarde: custoDiaDaRota(registrosDe(ficha.valeTransporte?.trechos), ...tarifas) > 0,
      }
    )
  }

  // The ficha read here is both the starting point of the new vale and the earlier state given to
  // gravarEdicao, so the two must be the same object. For competencia 2025-03, valeDesde is
  // 2025-03-01.
  function aplicar(pessoa: ComDestino, rota: RotaTracada) {
    const quem = { em: agoraEmISO(), porNome: profile?.nome || 'DP' }
    const ficha = fichaDe(pessoa)
    const vale = valeComARota(ficha.valeTransporte ?? { trechos: [] }, pessoa, rota, quem)
    const valeTransporte = normalizarValeTransporte(vale)
    return gravarEdicao('funcionarios', pessoa.id, ficha, { valeTransporte, valeDesde: `${mes.competencia}-01` })
  }

  async function comecar(linhas: readonly LinhaDaCentral[]) {
    if (rodando) return
    if (!linhas.length) return notify('Todo mundo já tem rota traçada.', 'error')
    // Clears the signal left by an earlier parar; otherwise the new batch would start out
    // cancelled.
    parado.current = false
    setProgresso(null)
    setRodando(true)
    try {
      const pessoas = linhas.map(linha => pessoaARotear(linha, mes))
      const opcoes = { limiteChamadas: CHAMADAS_POR_VEZ, aoProgredir: setProgresso, cancelado: () => parado.current }
      notify(resumoDaRoteirizacao(await rotearEmLote(pessoas, tracar, aplicar, opcoes)))
    } finally {
      // Runs on failure too, or the rodando check would block every later start.
      setRodando(false)
    }
  }

  // Only raises the signal: rodando stays true until rotearEmLote returns.
  const parar = () => {
    parado.current = true
  }
  return { progresso, rodando, ensaio, comecar, parar }
}

export type Roteirizacao = ReturnType<typeof useRoteirizacao>
