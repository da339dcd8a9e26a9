import { noServidor } from '@nuvem/cliente/funcoes'
import { Building2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useListaFiltrada } from '@/data/ui/listas/useListaFiltrada'
import { Botao } from '@/data/ui/pagina/Botao'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { AvisoDeRepetidos } from '@/data/ui/pessoas/repetidos'
import { useAuth } from '@/sessao/contexto'
import { atorPode, podeCriarOutro } from '@/sessao/permissoes/ator'
import { PROCURAR_EM_TUDO } from '../empresas/excluirEmpresa'
import type { Cliente } from '../tipos'
import { ColunaQuemRecebe } from './ColunaQuemRecebe'
import { JanelaDoCliente } from './JanelaDoCliente'
import { excluirCliente } from './salvarCliente'
import { rotulosDoTomador } from './tomador'
import { type ContatosDosClientes, useContatosDosClientes } from './useContatosDosClientes'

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

const FILTROS = [
  { campo: 'situacao', rotulo: 'Situação', de: situacaoDe },
  { campo: 'tomador', rotulo: 'Tomador', de: tomadorDe },
  { campo: 'responsavel', rotulo: 'Responsável', de: responsavelDe },
] as const

export function ClientesPage() {
  const { ator } = useAuth()
  const notify = useToast()
  const { gravar } = useGravacao()
  const { data, ...leitura } = useCollection('clientes')
  const contatos = useContatosDosClientes()
  const [parametros, trocarParametros] = useParametrosDaUrl()
  const idDoLead = parametros.get('doLead')
  const doLead = useDoc('oportunidades', idDoLead)
  const [aberta, setAberta] = useState<{ cliente: Cliente | null } | null>(null)

  const linhas = useMemo(() => data.toSorted((a, b) => compararTexto(a.nome, b.nome)).map(comExtra), [data])
  const lista = useListaFiltrada(linhas, {
    nomeDoItem: ['cliente', 'clientes'],
    busca: 'Nome, documento, contato ou cidade…',
    nomeDe: ({ cliente }) => cliente.nome,
    extraDe: ({ extra }) => extra,
    filtros: FILTROS,
  })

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

  const janela =
    aberta ?? (idDoLead && doLead.data && !leitura.carregando && !contatos.carregando ? { cliente: null } : null)

  return (
    <TelaDeLista
      titulo="Clientes"
      subtitulo="Quem contrata, e quem lá recebe cada coisa."
      novo={podeCriarOutro(ator, 'clientes') && { texto: 'Novo cliente', aoClicar: () => abrir(null) }}
      leitura={leitura}
      oQue="os clientes"
      vazio={{
        icone: <Building2 />,
        titulo: 'Nenhum cliente cadastrado',
        dica: 'Comece pelo CNPJ: o nome e o endereço vêm da Receita.',
      }}
      antes={<AvisoDeRepetidos colecao="clientes" itens={data} aoAbrir={abrir} />}
      lista={lista}
      semAchados="Nenhum cliente com essa busca e esses filtros."
      columns={colunas(abrir, contatos, linhas.some(responsavelDe))}
      getRowId={({ cliente }) => cliente.id}
    >
      {idDoLead && !doLead.carregando && !doLead.data && (
        <Aviso
          acoes={
            <Botao variante="escritorio" onClick={fechar}>
              Entendi
            </Botao>
          }
        >
          {porQueNaoAparece(doLead, 'este lead')}
        </Aviso>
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
    </TelaDeLista>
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
