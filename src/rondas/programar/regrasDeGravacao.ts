import type { RegraDaColecao } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { naoMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { agoraEmISO } from '@/data/calendario/fuso'
import { type Ator, atorPodeMudar, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { visivelA } from './quemVe'

type Escreve = RegraDaColecao<Ator>['escreve']

const DE_QUEM_E = ['postoId', 'funcionarioId', 'guardas', 'visivelA']

/** Quem ligou o início automático é quem o gravou. */
export const assinaRonda = ({ nome }: Ator, { inicioAutomatico }: DadosCrus): DadosCrus =>
  inicioAutomatico
    ? { inicioAutomatico: { ...(inicioAutomatico as object), ligadoPor: nome, ligadoEm: agoraEmISO() } }
    : {}

export const escreveRonda: Escreve = (quem, mudanca) => {
  if (!temPapel(quem, ...CAMPO) || !atorPodeMudar(quem, mudanca)) return false
  // Outra lista mostraria a ronda, e as posições de quem a faz, a um posto que não é o dela.
  return !mudanca.depois || naoMudou(mudanca, DE_QUEM_E) || iguais(mudanca.depois.visivelA, visivelA(mudanca.depois))
}
