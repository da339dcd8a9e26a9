import { useState } from 'react'
import { segurarAPagina } from '@/data/trabalho/trabalhoEmAndamento'
import { useToast } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { corrigeOPonto, podeLancarSituacao } from '../frequencia/acessoDaFrequencia'
import type { CadastroDoPonto } from './grupo'

/** Uma gravação de cada vez, seja de que aba for. O ato devolve a frase do que fez, ou nada se a pessoa desistiu. */
export function useGravacaoEmLote() {
  const { ator } = useAuth()
  const notify = useToast()
  const [ocupado, setOcupado] = useState(false)
  async function gravar(ato: () => Promise<string | null>): Promise<void> {
    const soltar = segurarAPagina()
    setOcupado(true)
    try {
      const frase = await ato()
      if (frase) notify(frase)
    } catch (erro) {
      notify(motivoDoErro(erro), 'error')
    } finally {
      soltar()
      setOcupado(false)
    }
  }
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
