import { iguais } from '../../comum/consulta'
import type { Banco } from '../banco'

/**
 * A nota diz por que regra o trabalho foi feito: com a mesma, não se faz de novo. Ela sai antes de ele recomeçar: quem
 * desiste a meio e volta à versão de antes não pode achar ali a nota dela, com tudo por acabar.
 */
export async function fazerPelaNota(
  banco: Banco,
  caminho: string,
  nota: Readonly<Record<string, unknown>>,
  fazer: () => Promise<void>,
): Promise<void> {
  const feita = await banco.ler<Record<string, unknown>>(caminho)
  if (feita && Object.keys(nota).every(campo => iguais(feita[campo], nota[campo]))) return
  if (feita) await banco.apagar(caminho)
  await fazer()
  await banco.gravar(caminho, nota)
}
