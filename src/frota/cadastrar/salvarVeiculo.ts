/*
 * Saves the vehicle form as a new record or as an edit, and resolves to the sentence that says
 * which of the two happened. Both paths build the record through veiculoAGravar.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import type { Veiculo } from '../tipos'
import {
  type CadastrosDoVeiculo,
  type FormularioDoVeiculo,
  kmDoCadastro,
  type QuemGravaVeiculo,
  veiculoAGravar,
} from './formularioDoVeiculo'

interface Salvamento {
  form: FormularioDoVeiculo
  aoAbrir: FormularioDoVeiculo
  /** Nulo para cadastrar um. */
  veiculo: Veiculo | null
  cadastros: CadastrosDoVeiculo
  quem: QuemGravaVeiculo
}

export async function salvarVeiculo({ form, aoAbrir, veiculo, cadastros, quem }: Salvamento): Promise<string> {
  const alocacao = veiculo?.alocacao ?? null
  const registro = veiculoAGravar(form, alocacao, cadastros, quem)
  // A blank plate falls through to the model, because || also skips an empty string.
  const nome = registro.placa || registro.modelo
  if (!veiculo) {
    await addItem('veiculos', { ...registro, kmAtual: kmDoCadastro(form) })
    return `Veículo ${nome} cadastrado.`
  }
  // O contrato do posto pode ter mudado desde que o carro foi para lá.
  const antes = { ...veiculoAGravar(aoAbrir, alocacao, cadastros, quem), alocacao }
  // registro goes last as the new state; antes is the form as it was when opened.
  await gravarEdicao('veiculos', veiculo.id, antes, registro)
  return `Veículo ${nome} atualizado.`
}
