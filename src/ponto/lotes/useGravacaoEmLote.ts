import { segurarAPagina } from '@/data/trabalho/trabalhoEmAndamento'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { corrigeOPonto, podeLancarSituacao } from '../frequencia/acessoDaFrequencia'
import type { CadastroDoPonto } from './grupo'

/** Uma gravação de cada vez, seja de que aba for. O ato devolve a frase do que fez, ou nada se a pessoa desistiu. */
export function useGravacaoEmLote() {
  const { ator } = useAuth()
  const { gravando: ocupado, gravar: gravarUma } = useGravacao({ frase: motivoDoErro })
  const gravar = (ato: () => Promise<string | null>) =>
    gravarUma(() => {
      const soltar = segurarAPagina()
      return ato().finally(soltar)
    })
  const direitos = {
    gravar: !!ator && corrigeOPonto(ator),
    lancarFalta: !!ator && podeLancarSituacao(ator, 'falta'),
    editar: !!ator && atorPode(ator, 'editar'),
  }
  return { autor: { uid: ator?.uid ?? '', nome: ator?.nome ?? '' }, direitos, ocupado, gravar }
}

export interface PropsDaAba {
  cadastro: CadastroDoPonto
  gravacao: ReturnType<typeof useGravacaoEmLote>
}
