/*
 * Reads an environment's signature settings and digital signing methods, passing each stored
 * document through the function that gives it its usable form.
 */
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { configParaEnvio } from '../ajustes/config'
import { DOCUMENTO_DOS_METODOS, type MetodosDigitais, metodosDigitais } from '../ajustes/metodosDigitais'
import type { AssinaturasConfig } from '../tipos'

/**
 * Asks for nothing but ler, so the same reads serve outside or inside a transaction.
 */
type Leitor = Pick<Banco | Transacao, 'ler'>

export const lerConfig = async (banco: Leitor, ambiente: string): Promise<AssinaturasConfig> =>
  configParaEnvio(await banco.ler(`orgs/${ambiente}/config/assinaturas`))

export const lerMetodosDigitais = async (banco: Leitor, ambiente: string): Promise<MetodosDigitais> =>
  metodosDigitais(await banco.ler(`orgs/${ambiente}/config/${DOCUMENTO_DOS_METODOS}`))
