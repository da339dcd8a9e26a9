/*
 * Asks the server where the people of one post went during a period and turns the chosen person's
 * points into a path for the map. buscar stores the request beside its answer, the chosen key
 * picks one person out of that answer, and their points pass through useTrilhaNasVias to become
 * caminho.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useMemo, useState } from 'react'
import { useTrilhaNasVias } from '@/data/mapa/vias/useTrilhaNasVias'
import type { PeriodoDoTrajeto } from '@/rondas/equipe/trajeto/relatorioDeTrajeto'
import type { PontoNoRastro, RastroDoPosto } from '../tipos'
import type { CaminhoNoMapa } from './desenharCaminho'
import { falhaDaMovimentacao } from './textosDaEquipe'

const portalRastroPosto = noServidor<typeof import('../servidor/portalRastroPosto.funcao')>('portalRastroPosto')

interface Pedido {
  postoId: string
  periodo: PeriodoDoTrajeto
  clienteId?: string
}

/**
 * Missing hours widen to whole days: dia 2024-03-01 and diaAte 2024-03-02 without hours ask for
 * 2024-03-01T00:00:00 up to 2024-03-02T23:59:59.
 */
function buscarRastroDoPosto({ postoId, periodo, clienteId }: Pedido): Promise<RastroDoPosto> {
  const { dia, diaAte, horaDe, horaAte } = periodo
  return portalRastroPosto({
    postoId,
    dataDe: dia,
    dataAte: diaAte,
    iniISO: `${dia}T${horaDe || '00:00'}:00`,
    fimISO: `${diaAte}T${horaAte || '23:59'}:59`,
    ...(clienteId && { clienteId }),
  })
}

/**
 * One shared array keeps the identity of pontos stable between renders while nobody is chosen, so
 * the memo on caminho holds.
 */
const NENHUM: readonly PontoNoRastro[] = []

/** Por onde andou a equipe de um posto. Um pedido que falha deixa na tela o que já estava. */
export function useMovimentacao() {
  const [lido, setLido] = useState<(Pedido & { rastro: RastroDoPosto }) | null>(null)
  const [escolhida, escolher] = useState('')
  const pessoa = lido?.rastro.pessoas.find(({ chave }) => chave === escolhida) ?? null
  const pontos = pessoa?.pontos ?? NENHUM
  const chave = lido && pessoa && `portal:${pessoa.chave}:${Object.values(lido.periodo).join(':')}`
  const { linha, nasVias } = useTrilhaNasVias(chave, pontos)
  const caminho = useMemo(
    (): CaminhoNoMapa | null => (pontos.length ? { pontos, linha: nasVias ?? linha } : null),
    [pontos, linha, nasVias],
  )

  async function buscar(pedido: Pedido): Promise<void> {
    const rastro = await buscarRastroDoPosto(pedido).catch(erro => {
      console.warn('[portal:rastro]', erro)
      throw new Error(falhaDaMovimentacao(erro))
    })
    setLido({ ...pedido, rastro })
    // A lone person is selected at once; with none or several the old choice is cleared, and
    // pessoa stays null until escolher is called.
    escolher(rastro.pessoas.length === 1 ? rastro.pessoas[0]!.chave : '')
  }
  return { lido, pessoa, escolher, caminho, nasVias, buscar }
}
