/*
 * Shows where the money is: the accounts of the chosen company, their balances and the actions on
 * each. The accounts are read once by useContas and filtered twice, into those listed and those
 * summed. The cash account being viewed lives in the address, under caixa, and replaces the whole
 * page; the other windows live in local state. Editing and inserting depend on the user's
 * permissions and on the accounts having been read.
 */
import { ArrowLeftRight, Download, Pencil, Plus } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useSearchParams } from 'react-router'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { PainelDoCaixa } from '../caixa/PainelDoCaixa'
import { SeloDoCaixa } from '../caixa/SeloDoCaixa'
import { PainelOpenFinance } from '../conectar/PainelOpenFinance'
import { AvisoItensSemEmpresa } from '../entreEmpresas/AvisoItensSemEmpresa'
import { useEntreEmpresas } from '../entreEmpresas/useEntreEmpresas'
import { entraNoCaixa, TIPOS_DE_CONTA } from './formularioDaConta'
import { JanelaDaConta } from './JanelaDaConta'
import { JanelaDeTransferir } from './JanelaDeTransferir'
import { JanelaDoExtrato } from './JanelaDoExtrato'
import { type ContaFinanceira, ehCaixa } from './tipos'
import { useContas } from './useContas'

/**
 * The keys are the values of saldo.origem; sincronizar writes 'api', for example.
 */
const ORIGEM_DO_SALDO = { digitado: 'digitado', ofx: 'do extrato', api: 'do banco', caixa: 'dos movimentos' }

/**
 * Blank parts drop out along with their separator: with no branch, the line goes from the bank
 * straight to the account number. A record without tipo reads as corrente.
 */
const dadosDaConta = ({ tipo = 'corrente', banco, agencia, conta }: ContaFinanceira) =>
  [TIPOS_DE_CONTA[tipo], banco, agencia && `ag. ${agencia}`, conta].filter(Boolean).join(' · ')

/**
 * An account without a balance adds zero: 100_00, none and -30_00 sum to 70_00 cents.
 */
const somaDosSaldos = (contas: readonly ContaFinanceira[]) =>
  formatarCentavos(contas.reduce((soma, { saldo }) => soma + (saldo?.valorCentavos || 0), 0))

/**
 * Just an explicit false makes an account inactive; a missing ativo counts as active. An inactive
 * account shows that one badge and none of the others.
 */
const Situacao = ({ conta }: { conta: ContaFinanceira }) =>
  conta.ativo === false ? (
    <Selo>Inativa</Selo>
  ) : (
    <span className="flex flex-wrap gap-1">
      {ehCaixa(conta) && <SeloDoCaixa contaId={conta.id} />}
      {conta.recebimentoPadrao && <Selo tom="info">Recebe as faturas</Selo>}
      {!entraNoCaixa(conta) && <Selo>Fora do fluxo de caixa</Selo>}
      {conta.conciliadoAte && <Selo tom="ok">Conciliada até {diaBr(conta.conciliadoAte)}</Selo>}
    </span>
  )

/**
 * When conhecido is set, the support line says the balance is the one after a transfer, whatever
 * its origin. An account with no saldo shows "Sem saldo", which is different from a balance of
 * zero.
 */
const Saldo = ({ conta: { saldo } }: { conta: ContaFinanceira }) =>
  saldo ? (
    <ComApoio
      apoio={[`${diaBr(saldo.em)}, ${saldo.conhecido ? 'depois da transferência' : ORIGEM_DO_SALDO[saldo.origem]}`]}
    >
      <span className={saldo.valorCentavos < 0 ? 'text-red-700' : undefined}>
        {formatarCentavos(saldo.valorCentavos)}
      </span>
    </ComApoio>
  ) : (
    'Sem saldo'
  )

export function ContasBancariasPage() {
  const { ator } = useAuth()
  const { pertenceEmpresa, empresaDoQueSeLanca } = useEmpresa()
  const { contas, carregando, erro } = useContas()
  const { nomeDaEmpresa } = useEntreEmpresas()
  const [parametros, setParametros] = useSearchParams()
  // Holds the open window as an element, so opening one replaces another. Its account is the one
  // from the moment of the click and does not follow later changes in the list.
  const [janela, setJanela] = useState<ReactNode>(null)
  const fechar = () => setJanela(null)
  // Serves creation too: "Nova conta" passes just the company, with no id.
  const editar = (conta: Partial<ContaFinanceira>) => setJanela(<JanelaDaConta conta={conta} aoFechar={fechar} />)
  const lidas = !carregando && !erro
  const edita = !!ator && atorPode(ator, 'editar') && lidas

  // The id must belong to a cash account among those read; any other value in the address falls
  // through to the list. This early return has to stay below the hooks, which React needs called
  // in the same order on every render.
  const caixa = contas.find(conta => conta.id === parametros.get('caixa') && ehCaixa(conta))
  // Going back clears all the parameters of the address, not just caixa.
  if (caixa) return <PainelDoCaixa caixa={caixa} aoVoltar={() => setParametros({})} />

  // The table also lists inactive accounts and those outside the cash flow, but the sums leave
  // both out. The totals can therefore differ from the sum of the visible rows.
  const visiveis = contas.filter(conta => pertenceEmpresa(conta.empresaId))
  const somadas = visiveis.filter(conta => conta.ativo !== false && entraNoCaixa(conta))
  const colunas: Coluna<ContaFinanceira>[] = [
    {
      key: 'conta',
      header: 'Conta',
      cede: { peso: 2, minimoPx: 200 },
      render: conta => <ComApoio apoio={[dadosDaConta(conta)]}>{conta.apelido}</ComApoio>,
    },
    {
      key: 'empresa',
      header: 'Empresa',
      cede: { peso: 1, minimoPx: 140 },
      render: ({ empresaId }) => (empresaId ? nomeDaEmpresa(empresaId) : 'Sem empresa'),
    },
    { key: 'situacao', header: 'Situação', render: conta => <Situacao conta={conta} /> },
    { key: 'saldo', header: 'Saldo', align: 'right', render: conta => <Saldo conta={conta} /> },
    {
      key: 'acoes',
      header: 'Ações',
      align: 'right',
      // The statement button appears for whoever sees the row; the pencil needs the edit
      // permission. The cash button changes the address instead of opening a window, so the view
      // survives a reload.
      render: conta => (
        <span className="flex items-center justify-end gap-1">
          {ehCaixa(conta) && (
            <Botao variante="secundario" onClick={() => setParametros({ caixa: conta.id })}>
              Ver o caixa
            </Botao>
          )}
          <BotaoIcone
            title={`Extrato de ${conta.apelido}`}
            onClick={() => setJanela(<JanelaDoExtrato conta={conta} aoFechar={fechar} />)}
          >
            <Download aria-hidden size={16} />
          </BotaoIcone>
          {edita && (
            <BotaoIcone title={`Editar ${conta.apelido}`} onClick={() => editar(conta)}>
              <Pencil aria-hidden size={16} />
            </BotaoIcone>
          )}
        </span>
      ),
    },
  ]

  // The last two totals split the first by ehCaixa, so they add up to it: 500_00 in banks and
  // 80_00 in cash give 580_00. "Em bancos" takes everything that is not cash, cards included, so a
  // negative card balance lowers it. The Open Finance panel sits outside the lidas condition and
  // stays on the page while the accounts load or when reading them fails.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Contas & Saldos"
        subtitulo="Onde está o dinheiro: bancos, cartões e caixas."
        acoes={
          <>
            {edita && (
              <Botao
                variante="secundario"
                icone={<ArrowLeftRight aria-hidden size={16} />}
                onClick={() => setJanela(<JanelaDeTransferir aoFechar={fechar} />)}
              >
                Transferir
              </Botao>
            )}
            {ator && atorPode(ator, 'inserir') && lidas && (
              <Botao icone={<Plus aria-hidden size={16} />} onClick={() => editar({ empresaId: empresaDoQueSeLanca })}>
                Nova conta
              </Botao>
            )}
          </>
        }
      />
      <AvisoItensSemEmpresa itens={visiveis} oque="contas" />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as contas')} />}
      {carregando && <Esqueleto linhas={5} altura="h-12" />}
      {lidas && (
        <>
          <AntesDaLista titulo="Saldos somados">
            <Indicadores
              itens={[
                { rotulo: 'No fluxo de caixa', valor: somaDosSaldos(somadas) },
                { rotulo: 'Em bancos', valor: somaDosSaldos(somadas.filter(conta => !ehCaixa(conta))) },
                { rotulo: 'Em dinheiro', valor: somaDosSaldos(somadas.filter(ehCaixa)) },
              ]}
            />
          </AntesDaLista>
          <DataTable
            noEndereco
            columns={colunas}
            data={visiveis}
            getRowId={({ id }) => id}
            emptyMessage='Nenhuma conta ainda. Use "Nova conta" para dizer onde está o dinheiro.'
          />
        </>
      )}
      <PainelOpenFinance />
      {janela}
    </Pagina>
  )
}
