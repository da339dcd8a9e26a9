/*
 * Defines the labels for a contract's situation and the columns of the contract list. In each
 * column `accessor` gives the plain value behind the cell, and `render`, where present, what is
 * shown; the two differ where the text would sort badly.
 */
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import type { SituacaoDoContrato } from './contratoSituacao'
import { textoDoEfetivo } from './efetivoDoContrato'
import { SAUDES } from './leituraDosContratos'
import type { LinhaDoContrato } from './papelDosContratos'

/**
 * Being a `Record` over the union, a new situation without a label here does not compile.
 */
export const ROTULOS_DA_SITUACAO: Record<SituacaoDoContrato['situacao'], string> = {
  ativo: 'Ativo',
  suspenso: 'Suspenso',
  vencido: 'Vigência vencida',
  encerrando: 'Em encerramento',
  encerrado: 'Encerrado',
}

export const COLUNAS_DOS_CONTRATOS: Coluna<LinhaDoContrato>[] = [
  {
    key: 'numero',
    header: 'Contrato',
    sortable: true,
    accessor: ({ contrato }) => contrato.numero,
  },
  {
    key: 'cliente',
    header: 'Cliente e objeto',
    sortable: true,
    accessor: ({ cliente }) => cliente,
    cede: { peso: 3, minimoPx: 220 },
    render: ({ cliente, contrato }) => <ComApoio apoio={[contrato.descricao]}>{cliente}</ComApoio>,
  },
  {
    key: 'vigencia',
    header: 'Vigência',
    sortable: true,
    // A contract with no end sorts as '9999', after dates such as '2026-10-15'.
    accessor: ({ contrato }) => contrato.vigenciaFim || '9999',
    render: ({ contrato }) => diaBr(contrato.vigenciaFim) || 'sem prazo',
  },
  {
    key: 'equipe',
    header: 'Equipe',
    align: 'center',
    sortable: true,
    // Sorts by the gap, not the headcount: 3 placed of 5 contracted gives -2 and comes before a
    // full team at 0.
    accessor: ({ efetivo }) => efetivo.lotado - efetivo.contratado,
    render: ({ efetivo, equipeLida }) => (equipeLida ? textoDoEfetivo(efetivo) : '—'),
  },
  {
    key: 'mensal',
    header: 'Mensal',
    align: 'right',
    sortable: true,
    accessor: ({ contrato }) => contrato.valorMensalCentavos ?? 0,
    render: ({ contrato }) => formatarCentavos(contrato.valorMensalCentavos ?? 0),
  },
  {
    key: 'saude',
    header: 'Situação',
    sortable: true,
    // The order of the keys in `SAUDES` is the sort order, so moving them reorders this column.
    accessor: ({ saude }) => Object.keys(SAUDES).indexOf(saude),
    cede: { peso: 2, minimoPx: 180 },
    render: ({ saude, pendencias }) => (
      <ComApoio apoio={[saude !== 'em-dia' && pendencias[0]?.titulo]}>
        <Selo tom={SAUDES[saude].tom}>{SAUDES[saude].rotulo}</Selo>
      </ComApoio>
    ),
  },
]
