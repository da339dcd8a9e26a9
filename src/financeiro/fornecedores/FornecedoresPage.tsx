/*
 * Shows the supplier list with search, filters, export, printing and the windows that edit
 * suppliers or link loose names. Suppliers pass through a fixed chain: company, search text,
 * filters and then order. The table, the CSV and the printed sheet use the end of that chain, so
 * they agree on what is listed. The account summaries come from a second source, and veContas
 * decides whether the balances, the spending order and the printing are offered.
 */
import { Printer, Truck } from 'lucide-react'
import { useState } from 'react'
import { useFornecedores } from '@/cadastro/useFornecedores'
import { useHoje } from '@/data/calendario/useHoje'
import { exportarCsv } from '@/data/csv/csv'
import { useImprimir } from '@/data/papel/useImprimir'
import { pluralizar } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { nomeDaOpcao } from '@/data/ui/listas/opcoes'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { useMarcaDoFinanceiro } from '@/shell/identidade/useMarcaDoFinanceiro'
import { lancaDespesas } from '../direitos'
import { papelPosicaoFornecedores } from '../papeis/papelPosicaoFornecedores'
import { colunasDasContas, colunasDoCadastro } from './colunasDosFornecedores'
import { FichaDoFornecedor } from './FichaDoFornecedor'
import { JanelaDosNomesSoltos } from './JanelaDosNomesSoltos'
import {
  filtrarFornecedores,
  linhasDoCsvDeFornecedores,
  ordenarFornecedores,
  posicaoDoFornecedor,
} from './listaDeFornecedores'
import { MenuDoFornecedor } from './MenuDoFornecedor'
import type { Fornecedor } from './tipos'
import { useLancamentosDosFornecedores } from './useLancamentosDosFornecedores'

/**
 * Serves as both the starting state and the target of the clear action, so a new filter must have
 * its neutral value here.
 */
const SEM_FILTROS = { busca: '', certidoes: '', ordem: '', comSaldo: false }

/**
 * The keys are the values stored in the filters and handed on to the filtering and sorting
 * functions; the texts are just labels. Ordering by spending is offered only to those who can see
 * the accounts.
 */
const opcoesDasEscolhas = (veContas: boolean) => ({
  certidoes: { irregular: 'Vencida ou faltando', 'vence-30': 'Vence em 30 dias', 'vence-60': 'Vence em 60 dias' },
  ordem: { 'certidao-proxima': 'Certidão mais próxima', ...(veContas && { 'maior-gasto': 'Maior gasto' }) },
})

export function FornecedoresPage() {
  const { ator } = useAuth()
  const mostrarPapel = useImprimir()
  const { pertenceEmpresa } = useEmpresa()
  const marca = useMarcaDoFinanceiro()
  const { fornecedores, carregando, erro } = useFornecedores()
  // The rest object keeps the loading, error and reread members apart from those of the supplier
  // reading.
  const { resumos, soltos, veContas, ...contas } = useLancamentosDosFornecedores()
  const [escolhas, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  const { busca, comSaldo: comSaldoEmAberto } = escolhas
  // Undefined means the form is closed, an empty object opens it for a new supplier, and an object
  // with fornecedor opens it for editing.
  const [ficha, setFicha] = useState<{ fornecedor?: Fornecedor }>()
  const [ligando, setLigando] = useState(false)

  const hoje = useHoje()
  // Waits for both sources, so the list does not appear before the summaries that its columns and
  // filters use.
  const lendo = carregando || contas.carregando
  // The full list for this page is already narrowed to the selected company. The window for loose
  // names receives the unfiltered fornecedores instead.
  const todos = fornecedores.filter(({ empresaId }) => pertenceEmpresa(empresaId))
  // The document is compared both as stored and through limparDocumento, so it can be found
  // whether or not the search has punctuation.
  const achados = todos.filter(f =>
    textoCasa(busca, f.nome, f.nomeFantasia, f.cnpj, limparDocumento(f.cnpj), f.contatoNome),
  )
  // The balance filter counts only with access to the accounts. Without it the checkbox is not
  // drawn, and a value left on would narrow the list with no visible way to turn it off.
  const recorte = { certidao: escolhas.certidoes, comSaldoEmAberto: comSaldoEmAberto && veContas, hoje, resumos }
  const visiveis = ordenarFornecedores(filtrarFornecedores(achados, recorte), escolhas.ordem, resumos)
  const opcoes = opcoesDasEscolhas(veContas)
  // Builds the description of one select filter. The field name links the current value, the
  // options and the change, so it must exist in both the filter state and opcoes.
  const filtro = (campo: keyof typeof opcoes, rotulo: string, todos: string) => ({
    rotulo,
    todos,
    ordenar: false,
    valor: escolhas[campo],
    aoMudar: (valor: string) => filtrar({ [campo]: valor }),
    opcoes: opcoes[campo],
  })
  const filtros = [filtro('certidoes', 'Certidões', 'Todos'), filtro('ordem', 'Ordem', 'Nome')]

  // Prints the visible suppliers with the filters in use written on the sheet, the chosen order
  // among them. Unset filters yield falsy entries that are dropped; if none remain, the sheet says
  // that it covers all suppliers.
  function imprimir() {
    const emUso = [
      busca && `Busca: ${busca}`,
      comSaldoEmAberto ? 'Com saldo em aberto' : '',
      ...filtros.map(({ rotulo, valor, opcoes }) => valor && `${rotulo}: ${nomeDaOpcao(opcoes, valor)}`),
    ].filter(Boolean)
    const papel = papelPosicaoFornecedores({
      linhas: visiveis.map(fornecedor => posicaoDoFornecedor(fornecedor, resumos, hoje)),
      filtros: emUso.length ? emUso : ['Todos os fornecedores'],
      marca,
    })
    mostrarPapel(papel, 'a posição')
  }

  // Passing null instead of the summaries tells the CSV builder that this user cannot see the
  // accounts.
  const exportar = () =>
    exportarCsv(linhasDoCsvDeFornecedores(visiveis, veContas ? resumos : null, hoje), `fornecedores-${hoje}.csv`)
  const menu: Coluna<Fornecedor> = {
    key: 'acoes',
    header: '',
    align: 'right',
    // Editing from the menu opens the same form as opening the row.
    render: fornecedor => <MenuDoFornecedor fornecedor={fornecedor} aoEditar={() => setFicha({ fornecedor })} />,
  }
  return (
    <TelaDeLista
      titulo="Fornecedores"
      subtitulo="De quem se compra, como se paga e se as certidões estão em dia."
      acoes={
        !lendo &&
        todos.length > 0 && (
          <OutrasAcoes>
            <BotaoDeExportar disabled={!visiveis.length} exportar={exportar} />
            {veContas && (
              <Botao variante="secundario" icone={<Printer aria-hidden size={16} />} onClick={imprimir}>
                Imprimir
              </Botao>
            )}
          </OutrasAcoes>
        )
      }
      novo={!!ator && atorPode(ator, 'inserir') && { texto: 'Novo fornecedor', aoClicar: () => setFicha({}) }}
      leitura={{ carregando: lendo, erro }}
      oQue="os fornecedores"
      vazio={{
        icone: <Truck />,
        titulo: 'Nenhum fornecedor cadastrado',
        dica: 'É do cadastro que saem a chave PIX do arquivo do banco e as certidões das cotações.',
      }}
      lista={{
        linhas: todos,
        visiveis,
        filtros: {
          busca: (
            <CaixaDeBusca
              valor={busca}
              aoMudar={texto => filtrar({ busca: texto })}
              placeholder="Nome, CNPJ ou contato…"
            />
          ),
          filtros,
          nomeDoItem: ['fornecedor', 'fornecedores'],
          extraAtivo: comSaldoEmAberto,
          // Resets the order and the balance checkbox along with the search, as they share one
          // state.
          aoLimpar: () => filtrar(SEM_FILTROS),
          children: veContas && (
            <LinhaDeMarcar checked={comSaldoEmAberto} aoMudar={comSaldo => filtrar({ comSaldo })}>
              Com saldo em aberto
            </LinhaDeMarcar>
          ),
        },
      }}
      semAchados="Nenhum fornecedor com esses filtros."
      columns={[...colunasDoCadastro(hoje), ...(veContas ? colunasDasContas(resumos) : []), menu]}
      getRowId={({ id }) => id}
      aoAbrir={fornecedor => setFicha({ fornecedor })}
    >
      {!lendo && soltos.length > 0 && ator && lancaDespesas(ator) && (
        <Aviso
          gravidade="info"
          acoes={
            <Botao variante="escritorio" onClick={() => setLigando(true)}>
              Ligar ao cadastro
            </Botao>
          }
        >
          {pluralizar(soltos.length, 'nome digitado', 'nomes digitados')} em contas a pagar, sem ligação com o cadastro.
        </Aviso>
      )}
      {contas.erro && (
        <ErroComTentar mensagem={mensagemDeErro(contas.erro, 'somar as contas a pagar')} aoTentar={contas.reler} />
      )}
      {ficha && <FichaDoFornecedor fornecedor={ficha.fornecedor} aoFechar={() => setFicha(undefined)} />}
      {ligando && (
        <JanelaDosNomesSoltos
          soltos={soltos}
          fornecedores={fornecedores}
          aoFechar={() => {
            // Linking changes which names are still loose, so the accounts are read again after
            // the window closes; otherwise the notice would keep the old count.
            setLigando(false)
            contas.reler()
          }}
        />
      )}
    </TelaDeLista>
  )
}
