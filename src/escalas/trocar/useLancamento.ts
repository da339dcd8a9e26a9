import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { falhaAoLancar } from './falhas'

/** Um lançamento de cada vez; `gravar` devolve a frase do sucesso. */
export function useLancamento(oQue: Parameters<typeof falhaAoLancar>[1], aoConcluir: () => void) {
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ frase: falha => falhaAoLancar(falha, oQue), mostrarErro: setErro })
  const lancar = async (fazer: () => Promise<string>) => {
    if (await gravar(fazer)) aoConcluir()
  }
  return { salvando: gravando, erro, lancar }
}
