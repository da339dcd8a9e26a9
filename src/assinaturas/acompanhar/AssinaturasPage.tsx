import { useNavigate } from 'react-router'
import { agoraEmISO } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { estaNaLixeira } from '../envelope/guarda'
import { jaRespondeu, participantes, situacaoAtual, tituloDo } from '../envelope/situacao'
import { NovoDocumento } from '../enviar/NovoDocumento'
import { ChipDaSituacao } from '../pecas/ChipDaSituacao'
import type { Envelope } from '../tipos'
import { useDocumentos } from '../useDocumentos'

const respostas = (envelope: Envelope): string => {
  const todos = participantes(envelope)
  return `${todos.filter(jaRespondeu).length} de ${todos.length}`
}

const COLUNAS: readonly Coluna<Envelope>[] = [
  { key: 'titulo', header: 'Documento', sortable: true, accessor: tituloDo },
  {
    key: 'situacao',
    header: 'Situação',
    render: envelope => <ChipDaSituacao situacao={situacaoAtual(envelope, agoraEmISO())} />,
  },
  { key: 'respostas', header: 'Responderam', align: 'right', accessor: respostas },
  {
    key: 'prazoEm',
    header: 'Prazo',
    sortable: true,
    accessor: ({ prazoEm }) => prazoEm,
    render: ({ prazoEm }) => diaBr(prazoEm),
  },
  {
    key: 'criadoEm',
    header: 'Enviado',
    sortable: true,
    accessor: ({ criadoEm }) => criadoEm,
    render: ({ criadoEm }) => dataHoraBr(criadoEm),
  },
]

function ListaDeDocumentos() {
  const { data, loading, error } = useDocumentos()
  const ir = useNavigate()
  const documentos = data
    .filter(envelope => !estaNaLixeira(envelope) && !envelope.arquivadoEm)
    .sort((a, b) => (b.criadoEm ?? '').localeCompare(a.criadoEm ?? ''))
  return (
    <Pagina>
      <TituloDaPagina acoes={<Botao onClick={() => void ir('/app/assinaturas?novo=1')}>Novo documento</Botao>} />
      {error && <Aviso papel="alert">{mensagemDeErro(error, 'ler os documentos')}</Aviso>}
      {loading ? (
        <Esqueleto linhas={6} altura="h-10" />
      ) : (
        <Painel>
          <DataTable
            noEndereco
            columns={COLUNAS}
            data={documentos}
            getRowId={({ id }) => id}
            emptyMessage="Nenhum documento ainda. Comece por “Novo documento”."
          />
        </Painel>
      )}
    </Pagina>
  )
}

export function AssinaturasPage() {
  const [parametros] = useParametrosDaUrl()
  return parametros.get('novo') === '1' ? <NovoDocumento /> : <ListaDeDocumentos />
}
