import { limitar } from '@nuvem/cliente/banco'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'

/** Quem só trabalha com prestadores fatura todo mês, e não tem salários a lançar. Sem o saber, avisa-se da folha. */
export function useTemEquipe(ler = true) {
  const equipe = useColecaoConferida(ler ? 'funcionarios_quadro' : semColecao, limitar(1))
  return {
    temEquipe: equipe.data.length > 0 || !!equipe.erro || !!equipe.semAcesso,
    carregando: equipe.carregando,
  }
}
