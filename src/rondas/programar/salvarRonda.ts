import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { type DadosDoCadastro, type FormularioDaRonda, registroDaRonda } from './formularioDaRonda'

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
  await gravarEdicao('rondas', id, registroDaRonda(aoAbrir, cadastro), ronda)
  return 'Ronda atualizada!'
}
