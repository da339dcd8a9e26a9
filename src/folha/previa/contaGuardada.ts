/*
 * Keeps a calculated month for ten minutes after the screen closes, so that coming back can reuse
 * it. On leaving, the hook passes its conta to guardar, which holds it in a single module-level
 * slot and subscribes to the month's reads to keep their records alive. The next mount takes that
 * conta if user and org match, and only then empties the slot. A timeout, a change of org or user,
 * or a failed subscription empties it too.
 */
import { bancoDeDados, colecaoPorCaminho, onde, ouvir } from '@nuvem/cliente/banco'
import { autenticacao } from '@nuvem/cliente/contas'
import type { Consulta } from '@nuvem/cliente/referencias'
import { useEffect, useRef, useState } from 'react'
import type { Mes } from '@/data/calendario/dias'
import { consultaDaPessoa, podeLerColecao } from '@/data/leituras/portao'
import { buscasDasBatidas } from '@/escalas/batidas/batidasReunidas'
import { criarMemoriaPorPessoa, type MemoriaPorPessoa } from '@/escalas/batidas/memoriaPorPessoa'
import { buscasDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { aoTrocarDeAmbiente, lerOrgIdAtual } from '@/sessao/ambiente'
import { useAuth } from '@/sessao/contexto'
import type { Ator } from '@/sessao/permissoes/ator'
import type { LinhaDoMes } from '../calculo/calcularMes'
import { montadorDoContexto } from '../calculo/contexto'
import { buscasDaFolha, periodoDoPonto, type RegistrosDaFolha } from '../calculo/registrosDaFolha'
import { type ContaNoAparelho, criarContaNoAparelho } from './contaNoAparelho'
import { criarMemoriaDoMes, type MemoriaDoMes } from './memoriaDoMes'

/** O que já se calculou, e ainda vale para quem não mudou. */
interface Conta {
  montar: ReturnType<typeof montadorDoContexto>
  memoria: MemoriaPorPessoa<LinhaDoMes>
  memoriaDoMes: MemoriaDoMes
  noAparelho: ContaNoAparelho
}

/** O bastante para ver uma ficha, corrigi-la e voltar. */
const GUARDAR_MS = 10 * 60_000

let guardada: (Conta & { dono: string; parar: () => void }) | undefined

function largar(): void {
  // The slot is emptied before parar runs, so a largar set off while stopping finds nothing and
  // does nothing.
  const { parar } = guardada ?? {}
  guardada = undefined
  parar?.()
}

const donoDaConta = ({ uid, orgId }: Ator) => `${uid} ${orgId}`

function leiturasDoMes(ator: Ator, competencia: Mes, { fechadas }: RegistrosDaFolha): Consulta[] {
  const periodo = periodoDoPonto(competencia, fechadas)
  const buscas = [
    ...Object.values(buscasDaFolha(competencia)),
    ...Object.values(buscasDoPonto(periodo)),
    ...buscasDasBatidas(periodo),
  ]
  // Of the month's reads, only collections this ator reads by subscription are held open;
  // convencoes skips that filter.
  return [
    colecaoPorCaminho(bancoDeDados, 'convencoes'),
    ...buscas
      .filter(({ colecao }) => podeLerColecao(colecao, ator) === 'assina')
      .map(({ colecao, filtros }) => consultaDaPessoa(ator, colecao, ...filtros.map(filtro => onde(...filtro)))),
  ]
}

/** Sem quem as ouça, as leituras seriam largadas, e os registros lidos de novo já não seriam os das contas. */
function guardar(conta: Conta, ator: Ator, competencia: Mes, registros: RegistrosDaFolha): void {
  largar()
  // Quem saiu, ou já foi para outro cliente, não deixa nada aberto.
  if (autenticacao().usuario?.uid !== ator.uid || lerOrgIdAtual() !== ator.orgId) return
  const relogio = setTimeout(largar, GUARDAR_MS)
  // The empty next is enough: the values go unused here, and the subscription is there to hold the
  // records.
  const paradas = [
    () => clearTimeout(relogio),
    aoTrocarDeAmbiente(largar),
    autenticacao().aoMudar(usuario => usuario?.uid !== ator.uid && largar()),
    ...leiturasDoMes(ator, competencia, registros).map(leitura => ouvir(leitura, { next() {}, error: largar })),
  ]
  const parar = () => {
    for (const parada of paradas) parada()
  }
  // conta may itself be the former slot, with its old dono and parar, so the new ones must come
  // after the spread.
  guardada = { ...conta, dono: donoDaConta(ator), parar }
}

/** Quem sai da Pré-folha e volta pouco depois só espera pela conta de quem mudou entretanto. */
export function useContaGuardada(competencia: Mes, registros: RegistrosDaFolha | null): Conta {
  const { ator } = useAuth()
  const [conta] = useState<Conta>(() =>
    ator && guardada?.dono === donoDaConta(ator)
      ? guardada
      : {
          montar: montadorDoContexto(),
          memoria: criarMemoriaPorPessoa(),
          memoriaDoMes: criarMemoriaDoMes(),
          noAparelho: criarContaNoAparelho(),
        },
  )
  const aoSair = useRef(() => {})
  // Without a dependency list it runs after each render, so leaving uses the latest registros, not
  // those of the mount. With no ator or registros, nothing is kept.
  useEffect(() => {
    aoSair.current = () => ator && registros && guardar(conta, ator, competencia, registros)
  })
  // Emptying the slot waits for an effect because the initializer above must read it first.
  useEffect(() => {
    largar()
    return () => {
      conta.noAparelho.parar()
      aoSair.current()
    }
  }, [conta])
  return conta
}
