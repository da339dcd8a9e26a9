import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { type Descritor, faceDistance } from '@/data/rosto/descritor'
import { lerAmostras } from '@/data/rosto/faceAmostras'
import { leiturasNecessarias } from '@/data/rosto/faceLimiar'
import { type CandidatoDoRosto, matchFace } from '@/data/rosto/matchFace'
import { lerAtorAtual } from '@/sessao/atual'
import { leColecaoInteira } from '@/sessao/permissoes/dados'

export interface RostoComparado {
  /** De quem é o rosto, quando parece o de alguém e se pode saber. */
  identificado: string | null
  ehDeOutraPessoa: boolean
  /** Quantas leituras seguidas como esta bastam. */
  necessarias: number
  /** Só para quem lê os rostos; o servidor não as diz. */
  distancia: number | null
  aoEsperado: number | null
}

/** Compara cada leitura com o rosto que a pessoa cadastrou no ponto. */
export type Conferente = (leitura: Descritor) => Promise<RostoComparado>

type Rostos = readonly (CandidatoDoRosto & { referencias: readonly Descritor[] })[]

async function lerRostos(): Promise<Rostos> {
  const guardados = await lerUmaVez('biometria', onde('ativo', '==', true))
  return guardados.flatMap(({ funcionarioId, nome, descriptor, amostras }) => {
    if (typeof funcionarioId !== 'string' || !funcionarioId || !descriptor?.length) return []
    const aprendidas = lerAmostras(amostras)
    return { funcionarioId, nome, descriptor, amostras: aprendidas, referencias: [descriptor, ...aprendidas] }
  })
}

let lidos: { deQuem: string; rostos: Promise<Rostos> } | null = null

/** Uma leitura para todas as janelas; a que falhou se esquece. Num aparelho dividido, cada pessoa tem a sua. */
function rostosCadastrados(deQuem: string): Promise<Rostos> {
  if (lidos?.deQuem !== deQuem) {
    const rostos = lerRostos()
    const leitura = { deQuem, rostos }
    lidos = leitura
    rostos.catch(() => {
      if (lidos === leitura) lidos = null
    })
  }
  return lidos.rostos
}

async function conferenteDaqui(pessoaId: string, deQuem: string): Promise<Conferente | null> {
  const rostos = await rostosCadastrados(deQuem)
  const referencias = rostos.flatMap(rosto => (rosto.funcionarioId === pessoaId ? rosto.referencias : []))
  if (!referencias.length) return null
  return async leitura => {
    const achado = matchFace(leitura, rostos)
    const identificado = achado?.candidate.funcionarioId ?? null
    return {
      identificado,
      ehDeOutraPessoa: identificado !== null && identificado !== pessoaId,
      necessarias: leiturasNecessarias(achado?.distance ?? Infinity),
      distancia: achado?.distance ?? null,
      aoEsperado: Math.min(...referencias.map(referencia => faceDistance(leitura, referencia))),
    }
  }
}

async function conferenteDoServidor(pessoaId: string): Promise<Conferente | null> {
  const conferir = noServidor<typeof import('./servidor/conferirRosto.funcao')>('conferirRosto')
  const { cadastrado } = await conferir({ funcionarioId: pessoaId, descriptor: null })
  if (!cadastrado) return null
  return async leitura => {
    const { confere, ehDeOutraPessoa, necessarias } = await conferir({
      funcionarioId: pessoaId,
      descriptor: Array.from(leitura),
    })
    const identificado = confere ? pessoaId : null
    return { identificado, ehDeOutraPessoa, necessarias, distancia: null, aoEsperado: null }
  }
}

/** Nulo quando a pessoa não tem rosto cadastrado. Quem não lê os rostos pergunta ao servidor. */
export async function conferenteDe(pessoaId: string): Promise<Conferente | null> {
  const ator = lerAtorAtual()
  return ator && leColecaoInteira('biometria', ator)
    ? conferenteDaqui(pessoaId, `${ator.orgId}/${ator.uid}`)
    : conferenteDoServidor(pessoaId)
}
