import type { RegraDaColecao } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { naoMudou, soMudou } from '@nuvem/comum/mudanca'
import { semUso } from '@nuvem/comum/semUso'
import type { DadosCrus } from '@nuvem/comum/valores'
import { agoraEmISO } from '@/data/calendario/fuso'
import { type Ator, atorPode, atorPodeMudar, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { alcancaOsPostosQueGanha } from '@/sessao/permissoes/limites'
import { visivelA } from './quemVe'

type Escreve = RegraDaColecao<Ator>['escreve']

const DE_QUEM_EXCLUI = ['status', 'excluida', 'atualizadoEm']
const DE_QUEM_E = ['postoId', 'funcionarioId', 'guardas', 'visivelA']

/** Quem ligou o início automático é quem o gravou. */
export const assinaRonda = ({ nome }: Ator, { inicioAutomatico }: DadosCrus): DadosCrus =>
  inicioAutomatico
    ? { inicioAutomatico: { ...(inicioAutomatico as object), ligadoPor: nome, ligadoEm: agoraEmISO() } }
    : {}

const tipoDe = ({ tipo }: DadosCrus): unknown => tipo ?? 'percurso'

export const escreveRonda: Escreve = (quem, mudanca, outro, procurar) => {
  const { id, antes, depois } = mudanca
  if (!temPapel(quem, ...CAMPO)) return false
  // Quem a tinha aberta para editar voltava a pô-la nos telefones, sem ninguém a ver na lista.
  recusarSe(antes?.excluida === true && 'Esta ronda foi excluída.')
  if (depois?.excluida)
    return !!antes && atorPode(quem, 'excluir') && depois.status === 'Inativo' && soMudou(mudanca, DE_QUEM_EXCLUI)
  if (!atorPodeMudar(quem, mudanca) || !alcancaOsPostosQueGanha(quem, mudanca, outro)) return false
  if (!depois)
    return semUso(mudanca, procurar, [
      {
        colecao: 'rondas_sem_trilha',
        campo: 'rondaId',
        frase: 'Esta ronda já foi feita: ponha-a como inativa em vez de a excluir.',
      },
    ])
  // As noites já contadas mediam-se pelo tempo no ponto, ou pelos pontos: com o outro tipo, saíam dos papéis do cliente.
  if (antes && tipoDe(antes) !== tipoDe(depois))
    recusarSe(
      !!procurar?.('rondas_sem_trilha', [['rondaId', '==', id]]).length &&
        'Esta ronda já foi feita, e o tipo dela já não muda: crie outra, e ponha esta como inativa.',
    )
  // Outra lista mostraria a ronda, e as posições de quem a faz, a um posto que não é o dela.
  return naoMudou(mudanca, DE_QUEM_E) || iguais(depois.visivelA, visivelA(depois))
}
