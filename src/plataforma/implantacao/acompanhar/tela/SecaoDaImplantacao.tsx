/*
 * Lists the clients with the progress of each one's implantação, or shows the file of the client
 * named in the address. Rows come from joining two readings by id, so a client without an
 * implantação still appears, with null in its place. The open client lives in the URL parameter
 * and not in state: `abrir` changes the address and the next render chooses between list and file.
 * The hooks come before the early returns because React needs them to run in the same order on
 * each render.
 */
import { useMemo } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { normalizarTexto } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { CLIENTE_ABERTO } from '@/plataforma/console/enderecoDaSecao'
import { useAmbientes } from '@/plataforma/console/useAmbientes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { resumoDaImplantacao } from '../../resumo'
import { useImplantacoes } from '../../useImplantacoes'
import { FichaDaImplantacao } from './FichaDaImplantacao'
import { SeloDaSituacao } from './SeloDaSituacao'

/**
 * `implantacao` is null for a client that has not started, and the columns below turn that null
 * into their own texts.
 */
interface Linha {
  id: string
  nome: string
  implantacao: ReturnType<typeof resumoDaImplantacao> | null
}

const COLUNAS: readonly Coluna<Linha>[] = [
  { key: 'nome', header: 'Cliente', sortable: true, accessor: ({ nome }) => nome },
  {
    key: 'situacao',
    header: 'Situação',
    sortable: true,
    // The accessor gives the bare state and `render` draws the badge. A client not started has no
    // state, so it gives an empty string.
    accessor: ({ implantacao }) => implantacao?.situacao ?? '',
    render: ({ implantacao }) =>
      implantacao ? (
        <SeloDaSituacao situacao={implantacao.situacao} />
      ) : (
        <span className="text-slate-500">Não começou</span>
      ),
  },
  {
    key: 'respondido',
    header: 'Respondido',
    align: 'right',
    sortable: true,
    // -1 lies below any percentage, which keeps a client that has not started apart from one that
    // started and is at 0%.
    accessor: ({ implantacao }) => implantacao?.pctGeral ?? -1,
    render: ({ implantacao }) => (implantacao ? `${implantacao.pctGeral}%` : '—'),
  },
  {
    key: 'passo',
    header: 'O que fazer',
    // With no summary there is no next step to quote, so the step is to start.
    accessor: ({ implantacao }) => implantacao?.frase ?? 'Iniciar',
  },
]

/** A implantação de cada cliente; no endereço, o que está aberto. */
export function SecaoDaImplantacao() {
  const [parametros, trocar] = useParametrosDaUrl()
  const [{ busca }, mudar] = useFiltrosDaTela({ busca: '' })
  const { ambientes, erro: erroDosAmbientes } = useAmbientes()
  const { implantacoes, erro: erroDasImplantacoes } = useImplantacoes()
  // The file's back button calls this with an empty string, which takes the client out of the
  // selection.
  const abrir = (cliente: string) => trocar(comParametros({ [CLIENTE_ABERTO]: cliente }))
  // `agora` is read once per calculation, so the rows are judged against the same instant. It is
  // not a clock: the summaries are redone when one of the two readings changes. `implantacoes` may
  // still be missing here, since this runs before the loading check.
  const linhas = useMemo((): Linha[] => {
    const agora = agoraEmISO()
    return (ambientes ?? []).map(({ id, nome }) => {
      const resumo = implantacoes?.get(id)
      return { id, nome: nome || id, implantacao: resumo ? resumoDaImplantacao(resumo, agora) : null }
    })
  }, [ambientes, implantacoes])

  // Errors are tested before missing data. In the opposite order, a reading that failed without
  // data would leave the skeleton on screen instead of the message.
  const erro = erroDosAmbientes ?? erroDasImplantacoes
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as implantações')} />
  if (!ambientes || !implantacoes) return <Esqueleto linhas={5} altura="h-12" />
  // The id comes from the address and may match no row, in which case the list is shown. The `key`
  // on the file makes React mount it afresh for another client, so no local state passes from one
  // to the other.
  const aberto = linhas.find(({ id }) => id === parametros.get(CLIENTE_ABERTO))
  if (aberto)
    return <FichaDaImplantacao key={aberto.id} orgId={aberto.id} nome={aberto.nome} aoVoltar={() => abrir('')} />

  // Both sides of the comparison go through the same normalisation. The id is joined to the name,
  // so a client can be found by either.
  const procurado = normalizarTexto(busca)
  return (
    <div className="flex flex-col gap-3">
      {linhas.length > 1 && (
        <CaixaDeBusca valor={busca} aoMudar={texto => mudar({ busca: texto })} placeholder="Buscar cliente…" />
      )}
      <DataTable
        noEndereco
        columns={COLUNAS}
        data={linhas.filter(({ id, nome }) => normalizarTexto(`${nome} ${id}`).includes(procurado))}
        getRowId={({ id }) => id}
        aoAbrir={({ id }) => abrir(id)}
        aoLimpar={busca ? () => mudar({ busca: '' }) : undefined}
        emptyMessage={busca ? 'Nenhum cliente com este nome.' : 'Nenhum cliente ainda.'}
      />
    </div>
  )
}
