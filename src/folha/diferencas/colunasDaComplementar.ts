/*
 * Builds the table columns for the lines of a complementary payroll: the person's name first, then
 * a right-aligned column per amount.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Coluna } from '@/data/ui/listas/DataTable'
import type { LinhaDaComplementar } from './tipos'

/**
 * Each key is both the line's field and the column key; their order here is the column order.
 */
const VALORES = { brutoCentavos: 'Bruto', inssCentavos: 'INSS', irrfCentavos: 'IRRF', liquidoCentavos: 'Líquido' }

export const COLUNAS_DA_COMPLEMENTAR: readonly Coluna<LinhaDaComplementar>[] = [
  { key: 'nome', header: 'Pessoa', accessor: ({ funcionarioNome }) => funcionarioNome },
  ...(Object.keys(VALORES) as (keyof typeof VALORES)[]).map(
    (campo): Coluna<LinhaDaComplementar> => ({
      key: campo,
      header: VALORES[campo],
      align: 'right',
      render: linha => formatarCentavos(linha[campo]),
    }),
  ),
]
