import { noServidor } from '@nuvem/cliente/funcoes'
import { Building2, Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { AvisoDeRepetidos } from '@/data/ui/pessoas/repetidos'
import { rotulosDoTomador } from '@/faturamento/tomador'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { type ContatosDosClientes, useContatosDosClientes } from '@/vendas/leads/useContatosDosClientes'
import { PROCURAR_EM_TUDO } from '../empresas/excluirEmpresa'
import type { Cliente } from '../tipos'
import { ColunaQuemRecebe } from './ColunaQuemRecebe'
import { JanelaDoCliente } from './JanelaDoCliente'
import { excluirCliente } from './salvarCliente'

async function confirmarExclusao({ id, nome }: Cliente): Promise<boolean> {
  const chamar = noServidor<typeof import('../servidor/registrosDoCliente.funcao')>(
    'registrosDoCliente',
    PROCURAR_EM_TUDO,
  )
  const { resumo } = await chamar({ clienteId: id })
  return pedirConfirmacao({
    titulo: `Excluir ${nome}?`,
    tom: 'perigo',
    mensagem: 'O cadastro e a lista de quem recebe o quê somem.',
    aviso: resumo && `Ficariam sem cliente: ${resumo}. Se ele só parou de contratar, mude a situação para Inativo.`,
    confirmar: 'Excluir',
  })
}

interface LinhaDoCliente {
  cliente: Cliente
  /** O que a busca também procura. */
  extra: string
}

const comExtra = (cliente: Cliente): LinhaDoCliente => {
  const { cnpj = '', contatoNome, telefone, email, enderecoFiscal } = cliente
  return {
    cliente,
    extra: [cnpj, cnpj.replace(/\W/g, ''), contatoNome, telefone, email, enderecoFiscal?.cidade]
      .filter(Boolean)
      .join(' '),
  }
}

const situacaoDe = ({ cliente }: LinhaDoCliente) => cliente.status || 'Ativo'
const tomadorDe = ({ cliente }: LinhaDoCliente) => cliente.tipoTomador && rotulosDoTomador[cliente.tipoTomador]
const responsavelDe = ({ cliente }: LinhaDoCliente) => cliente.responsavelNome

const SEM_FILTROS = { situacao: '', tomador: '', responsavel: '' }

export function ClientesPage() {
  const { ator } = useAuth()
  const notify = useToast()
  const { gravar } = useGravacao()
  const { data, loading, error } = useCollection('clientes')
  const contatos = useContatosDosClientes()
  const [parametros, trocarParametros] = useParametrosDaUrl()
  const idDoLead = parametros.get('doLead')
  const doLead = useDoc('oportunidades', idDoLead)
  const [aberta, setAberta] = useState<{ cliente: Cliente | null } | null>(null)
  const [{ busca }, buscar] = useFiltrosDaTela({ busca: '' })
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTROS)

  const linhas = useMemo(() => data.toSorted((a, b) => compararTexto(a.nome, b.nome)).map(comExtra), [data])
  const visiveis = useMemo(() => {
    const filtradas = filtrarPorValores(linhas, [
      { valor: filtros.situacao, de: situacaoDe },
      { valor: filtros.tomador, de: tomadorDe },
      { valor: filtros.responsavel, de: responsavelDe },
    ])
    return buscarEOrdenar(filtradas, busca, ({ cliente }) => cliente.nome, {
      extraDe: ({ extra }) => extra,
      manterOrdemSemBusca: true,
    })
  }, [linhas, filtros, busca])

  const esquecerLead = () => idDoLead && trocarParametros(comParametros({ doLead: '' }), { replace: true })

  function abrir(cliente: Cliente | null) {
    if (cliente && contatos.carregando)
      return notify('Ainda carregando "Quem recebe o quê" — tente de novo em um instante.', 'error')
    esquecerLead()
    setAberta({ cliente })
  }

  function fechar() {
    setAberta(null)
    esquecerLead()
  }

  async function excluir(cliente: Cliente) {
    const excluiu = await gravar(async () => {
      if (!(await confirmarExclusao(cliente))) return null
      const recados = await excluirCliente(cliente.id, contatos)
      for (const { texto, erro } of recados) notify(texto, erro ? 'error' : 'success')
      return recados.some(({ erro }) => !erro) ? '' : null
    }, 'excluir o cliente')
    if (excluiu) fechar()
  }

  // Quem só atende alguns clientes não veria o que acabou de cadastrar.
  const podeCadastrar = ator !== null && atorPode(ator, 'inserir') && !ator.permissoes?.clientesPermitidos?.length
  const botaoDeNovo = podeCadastrar && (
    <Botao icone={<Plus aria-hidden size={16} />} onClick={() => abrir(null)}>
      Novo cliente
    </Botao>
  )
  const filtro = (campo: keyof typeof SEM_FILTROS, rotulo: string, de: (linha: LinhaDoCliente) => unknown) => ({
    rotulo,
    valor: filtros[campo],
    onChange: (valor: string) => filtrar({ [campo]: valor }),
    opcoes: opcoesDosValores(linhas, de),
  })
  const janela = aberta ?? (idDoLead && doLead.data && !loading && !contatos.carregando ? { cliente: null } : null)

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Clientes"
        subtitulo="Quem contrata, e quem lá recebe cada coisa."
        acoes={data.length > 0 && botaoDeNovo}
      />
      {idDoLead && !doLead.loading && !doLead.data && (
        <Aviso
          acoes={
            <Botao variante="escritorio" onClick={fechar}>
              Entendi
            </Botao>
          }
        >
          {doLead.error ? mensagemDeErro(doLead.error, 'abrir o lead') : 'Este lead não existe mais.'}
        </Aviso>
      )}
      {error ? (
        <ErroComTentar mensagem={mensagemDeErro(error, 'ler os clientes')} />
      ) : loading && data.length === 0 ? (
        <Painel>
          <div className="p-4">
            <Esqueleto linhas={8} altura="h-9" />
          </div>
        </Painel>
      ) : data.length === 0 ? (
        <Painel>
          <Vazio
            icone={<Building2 />}
            titulo="Nenhum cliente cadastrado"
            dica="Comece pelo CNPJ: o nome e o endereço vêm da Receita."
            acao={botaoDeNovo}
          />
        </Painel>
      ) : (
        <>
          <AvisoDeRepetidos colecao="clientes" itens={data} onAbrir={abrir} />
          <FiltrosDaLista
            busca={
              <CaixaDeBusca
                valor={busca}
                onChange={texto => buscar({ busca: texto })}
                placeholder="Nome, documento, contato ou cidade…"
              />
            }
            filtros={[
              filtro('situacao', 'Situação', situacaoDe),
              filtro('tomador', 'Tomador', tomadorDe),
              filtro('responsavel', 'Responsável', responsavelDe),
            ]}
            mostrando={visiveis.length}
            total={linhas.length}
            nomeDoItem={['cliente', 'clientes']}
            onLimpar={() => filtrar(SEM_FILTROS)}
          />
          <DataTable
            noEndereco
            columns={colunas(abrir, contatos, linhas.some(responsavelDe))}
            data={visiveis}
            getRowId={({ cliente }) => cliente.id}
            emptyMessage="Nenhum cliente com essa busca e esses filtros."
          />
        </>
      )}
      {janela && (
        <JanelaDoCliente
          key={janela.cliente?.id ?? 'novo'}
          cliente={janela.cliente}
          lead={aberta ? null : doLead.data}
          clientes={data}
          contatos={contatos}
          aoAbrir={abrir}
          aoExcluir={ator && atorPode(ator, 'excluir') ? cliente => void excluir(cliente) : undefined}
          aoFechar={fechar}
        />
      )}
    </Pagina>
  )
}

const colunas = (
  abrir: (cliente: Cliente) => void,
  { pode, porId, carregando, erro }: ContatosDosClientes,
  comResponsavel: boolean,
): Coluna<LinhaDoCliente>[] => [
  {
    key: 'nome',
    header: 'Cliente',
    sortable: true,
    accessor: ({ cliente }) => cliente.nome,
    cede: { peso: 2, minimoPx: 200 },
    render: ({ cliente }) => (
      <>
        <button
          type="button"
          onClick={() => abrir(cliente)}
          className="block max-w-full truncate text-left font-medium text-marca-700 hover:underline max-sm:py-1.5 max-sm:whitespace-normal"
        >
          {cliente.nome || 'sem nome'}
        </button>
        <span className="text-xs font-normal text-slate-600 tabular-nums">{cliente.cnpj || 'sem documento'}</span>
      </>
    ),
  },
  {
    key: 'contato',
    header: 'Contato',
    sortable: true,
    accessor: ({ cliente }) => cliente.contatoNome,
    cede: { peso: 1, minimoPx: 140 },
    render: ({ cliente }) => (
      <>
        <span className="block truncate">{cliente.contatoNome || '—'}</span>
        <span className="text-xs text-slate-600 tabular-nums">{cliente.telefone}</span>
      </>
    ),
  },
  ...(pode
    ? [
        {
          key: 'recebe',
          header: 'Quem recebe',
          // Sem os contatos lidos, todos pareceriam ter só o e-mail do cadastro.
          render: ({ cliente }: LinhaDoCliente) =>
            erro ? (
              '—'
            ) : carregando ? (
              '…'
            ) : (
              <ColunaQuemRecebe cliente={{ ...cliente, contatosPorSetor: porId.get(cliente.id)?.contatosPorSetor }} />
            ),
        },
      ]
    : []),
  ...(comResponsavel
    ? [
        {
          key: 'responsavel',
          header: 'Quem cuida dele aqui',
          sortable: true,
          accessor: responsavelDe,
          cede: { peso: 1, minimoPx: 110 },
          render: (linha: LinhaDoCliente) => responsavelDe(linha) || '—',
        },
      ]
    : []),
  {
    key: 'situacao',
    header: 'Situação',
    sortable: true,
    accessor: situacaoDe,
    render: linha => <Selo tom={situacaoDe(linha) === 'Ativo' ? 'ok' : 'neutro'}>{situacaoDe(linha)}</Selo>,
  },
]
