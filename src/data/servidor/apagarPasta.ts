/*
 * Deletes the listed files one by one; a failure stops the rest.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'

export async function apagarPasta({ arquivos }: Pick<Meios, 'arquivos'>, pasta: string): Promise<void> {
  for (const { caminho } of await arquivos.listar(pasta)) await arquivos.apagar(caminho)
}
