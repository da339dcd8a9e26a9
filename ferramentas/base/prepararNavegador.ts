import { opcoesDoNavegador } from './navegador'

/** Antes dos testes: dois deles, em linhas do mesmo processo, estragariam o navegador que o outro desempacota. */
export default async function prepararNavegador(): Promise<void> {
  await opcoesDoNavegador()
}
