import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import type { Veiculo } from '../tipos'
import type { PropsDaAba } from './FrotaPage'

const COLUNAS: readonly Coluna<Veiculo>[] = [
  { key: 'placa', header: 'Placa', sortable: true, accessor: ({ placa }) => placa },
  { key: 'modelo', header: 'Modelo', sortable: true, accessor: ({ modelo }) => modelo },
]

export const AbaDeVeiculos = ({ frota: { veiculos } }: PropsDaAba) => (
  <DataTable noEndereco columns={COLUNAS} data={veiculos} getRowId={({ id }) => id} />
)
