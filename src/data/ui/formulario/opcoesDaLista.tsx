import type { OpcaoDeFiltro } from '../listas/opcoes'

/** É função, e não componente, porque a `Selecao` lê as opções nos próprios filhos. */
export const opcoesDaLista = (lista: readonly OpcaoDeFiltro[]) =>
  lista.map(({ id, nome }) => (
    <option key={id} value={id}>
      {nome}
    </option>
  ))
