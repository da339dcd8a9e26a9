/*
 * Shows a client's issued and paid invoices in the words meant for that client, with no action to
 * change them. Someone from billing picks the client and sees the same table; a client sees the
 * one tied to their own profile. The chosen id drives both the invoice reading and the grouped
 * charges above the table. The list reuses the receivables filter with no situation set, which
 * drops deleted invoices and puts the newest due dates first.
 */
import { useSearchParams } from 'react-router'
import type { Dia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { useColecaoDoCliente, useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { cuidaDoFaturamento } from '../../direitos'
import { comSaldoParaCliente, situacaoDaFaturaParaCliente, vencimentoParaCliente } from '../../papeis/faturaParaCliente'
import type { Fatura } from '../../tipos'
import { CobrancasAgrupadasDoCliente } from '../agrupada/CobrancasAgrupadasDoCliente'
import { ColunaSegundaVia, colunasDoDinheiro } from '../lista/colunas'
import { filtrarContasAReceber, SO_AS_ABERTAS } from '../lista/filtrarContasAReceber'
import { faturaNoDiaPrevisto } from '../recebimento'
import { SeloParaOCliente } from './SeloParaOCliente'

/**
 * The order matters: the invoice is first taken as of the given day, then given the balance the
 * client sees, and only then put into words. The same day goes into the first and last steps, so
 * they cannot disagree.
 */
const situacaoNoDia = (fatura: Fatura, dia: Dia) =>
  situacaoDaFaturaParaCliente(comSaldoParaCliente(faturaNoDiaPrevisto(fatura, dia)), dia)

/** As contas a receber vistas do outro lado: um cliente só, e nada a fazer além de ler. */
export function FaturasDoClientePage() {
  const { ator, profile } = useAuth()
  const [parametros, setParametros] = useSearchParams()
  const daEquipe = !!ator && cuidaDoFaturamento(ator)
  // Only the billing team's choice is read from the address. For anyone else the "cliente"
  // parameter is ignored and the profile decides, so editing the address does not change whose
  // invoices this page asks for. With neither, the id is empty and the table explains why.
  const clienteId = (daEquipe ? parametros.get('cliente') : profile?.clienteId) ?? ''
  // Hooks cannot be called conditionally, so users outside billing pass semColecao instead of the
  // clients collection, whose list they have no use for.
  const { data: clientes } = useCollection<OpcaoDeFiltro>(daEquipe ? 'clientes' : semColecao)
  // The loading state counts only once there is a client. Without one, the page goes straight to
  // the table and its message rather than showing placeholders for a list nobody asked for.
  const { data, carregando, erro } = useColecaoDoCliente('faturas', clienteId)
  const dia = useHoje()
  return (
    <Pagina>
      <TituloDaPagina titulo="Minhas faturas" />
      {daEquipe && (
        <FiltrosDaLista
          filtros={[
            {
              rotulo: 'Cliente',
              todos: 'Escolha…',
              valor: clienteId,
              opcoes: clientes,
              // The choice lives in the address, so it survives a reload and can be shared as a
              // link. Passing an object replaces all the search parameters, not just this one.
              aoMudar: cliente => setParametros({ cliente }),
            },
          ]}
        />
      )}
      {clienteId && <CobrancasAgrupadasDoCliente clienteId={clienteId} />}
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as faturas')} />
      ) : clienteId && carregando ? (
        <Esqueleto linhas={6} altura="h-12" />
      ) : (
        <DataTable
          noEndereco
          data={filtrarContasAReceber(data.filter(faturaEmitidaOuPaga), { ...SO_AS_ABERTAS, situacao: '' }, dia)}
          getRowId={({ id }) => id}
          emptyMessage={
            clienteId
              ? 'Nenhuma fatura emitida até agora.'
              : daEquipe
                ? 'Escolha o cliente para ver as faturas como ele as vê.'
                : 'O seu acesso ainda não está ligado a um cliente. Fale com quem o criou.'
          }
          columns={[
            {
              key: 'fatura',
              header: 'Fatura',
              // The line under the number is the description, or the reference month when there is
              // none.
              render: f => <ComApoio apoio={[f.descricao || mesBr(f.competencia)]}>nº {f.numero}</ComApoio>,
            },
            {
              key: 'vencimento',
              header: 'Vencimento',
              sortable: true,
              // Sorts by the stored date, because the cell may hold a sentence such as "30 dias
              // após o atesto", which has no useful order.
              accessor: f => f.dataVencimento,
              render: f => vencimentoParaCliente(f) || '—',
            },
            ...colunasDoDinheiro(dia),
            { key: 'situacao', header: 'Situação', render: f => <SeloParaOCliente {...situacaoNoDia(f, dia)} /> },
            { key: 'via', header: '2ª via', render: f => <ColunaSegundaVia f={f} /> },
          ]}
        />
      )}
    </Pagina>
  )
}
