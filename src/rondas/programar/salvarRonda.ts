import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import type { Ronda } from '../tipos'
import { type DadosDoCadastro, type FormularioDaRonda, formularioDaRonda, registroDaRonda } from './formularioDaRonda'

interface Salvamento {
  /** Nulo numa ronda nova. */
  id: string | null
  form: FormularioDaRonda
  aoAbrir: FormularioDaRonda
  cadastro: DadosDoCadastro
}

export async function salvarRonda({ id, form, aoAbrir, cadastro }: Salvamento): Promise<string> {
  const ronda = registroDaRonda(form, cadastro)
  if (!id) {
    await addItem('rondas', ronda)
    return 'Ronda criada!'
  }
  await gravarEdicao('rondas', id, registroDaRonda(aoAbrir, cadastro), ronda, {
    // O lugar de quem se apagou do sistema ainda lá está, e não é mudança de ninguém.
    ler: (guardada: Ronda) => registroDaRonda(formularioDaRonda(guardada), cadastro),
  })
  return 'Ronda atualizada!'
}
