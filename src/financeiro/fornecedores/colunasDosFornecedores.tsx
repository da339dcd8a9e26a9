/*
 * Defines the columns of the supplier table in two groups, one with the registry data and one with
 * the money. Both are functions because the cells need something the row does not carry: the day
 * for judging certificates, or the summaries kept by supplier id.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { pendenciasDasCertidoes, proximaValidade, situacaoDasCertidoes, tiposQueContam } from './certidoes'
import { contatoDoFornecedor, documentoDoFornecedor, type Resumos, resumoDe } from './listaDeFornecedores'
import type { Fornecedor } from './tipos'

function Certidoes({ fornecedor, hoje }: { fornecedor: Fornecedor; hoje: Dia }) {
  // This has to come first: with no types to judge, the supplier would come out as regular and
  // there would be no date to show.
  if (!tiposQueContam(fornecedor).length) return <span className="text-xs text-slate-500">nenhuma exigida</span>
  const situacao = situacaoDasCertidoes(fornecedor, hoje)
  const pendencias = pendenciasDasCertidoes(situacao)
  // With no pending items every type that counts is 'valido' and therefore dated, so there is an
  // earliest date to print. A regular supplier with something about to expire gets 'atencao'
  // instead of 'ok'.
  return (
    <ComApoio apoio={pendencias.length ? pendencias : [`até ${diaBr(proximaValidade(fornecedor))}`]}>
      <Selo tom={situacao.regular ? (pendencias.length ? 'atencao' : 'ok') : 'grave'}>
        {situacao.regular ? 'Regular' : 'Irregular'}
      </Selo>
    </ComApoio>
  )
}

export const colunasDoCadastro = (hoje: Dia): Coluna<Fornecedor>[] => [
  {
    key: 'nome',
    header: 'Fornecedor',
    cede: { peso: 2, minimoPx: 200 },
    // Only an explicit false brings the seal; a record without `ativo` is treated as active.
    render: fornecedor => (
      <ComApoio apoio={[fornecedor.nomeFantasia, documentoDoFornecedor(fornecedor)]}>
        {fornecedor.nome} {fornecedor.ativo === false && <Selo>Inativo</Selo>}
      </ComApoio>
    ),
  },
  {
    key: 'contato',
    header: 'Contato',
    cede: { peso: 1, minimoPx: 140 },
    // The dash appears when both the contact name and the telephone are empty.
    render: fornecedor => <ComApoio apoio={[fornecedor.email]}>{contatoDoFornecedor(fornecedor) || '—'}</ComApoio>,
  },
  { key: 'certidoes', header: 'Certidões', render: fornecedor => <Certidoes fornecedor={fornecedor} hoje={hoje} /> },
]

export const colunasDasContas = (resumos: Resumos): Coluna<Fornecedor>[] => [
  {
    key: 'total',
    header: 'Total gasto',
    align: 'right',
    render(fornecedor) {
      // A supplier absent from `resumos` shows zeros, not a blank cell.
      const { totalCentavos, lancamentos } = resumoDe(fornecedor, resumos)
      return (
        <ComApoio apoio={[pluralizar(lancamentos, 'lançamento', 'lançamentos')]}>
          {formatarCentavos(totalCentavos)}
        </ComApoio>
      )
    },
  },
  {
    key: 'aberto',
    header: 'Em aberto',
    align: 'right',
    render: fornecedor => formatarCentavos(resumoDe(fornecedor, resumos).emAbertoCentavos),
  },
]
