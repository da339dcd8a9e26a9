/*
 * Shows the obligations of the companies in one table and lets whoever has `podeAgir` attach or
 * remove the receipt of each. `AgendaDoAmbiente` reads the collection, sorts it and adds the
 * company and receipt columns to the shared ones. Each receipt cell is a `Comprovante` with its
 * own file picker, viewer, progress and error, so one row's failure does not touch another.
 * Attaching uploads the file and then calls the server; removing goes straight to that call.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useRef, useState } from 'react'
import { BotaoDoAnexo } from '@/data/arquivos/BotaoDoAnexo'
import { enviarArquivo, nomeComCarimbo, pastaDoAmbiente } from '@/data/arquivos/enviarArquivo'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useCentralDoAmbiente } from '../ativar/centralDoAmbiente'
import { useAcaoDaCentral } from '../pecas/acoes'
import { colunasDaAgenda } from './colunasDaAgenda'
import { AGENDA, type ObrigacaoDaEmpresa, PASTA_DOS_COMPROVANTES } from './obrigacoes'
import { ordenarAgenda } from './ordemDaAgenda'

const gravarComprovante =
  noServidor<typeof import('./servidor/contabilAgendaComprovante.funcao')>('contabilAgendaComprovante')

function Comprovante({ obrigacao: { id: obrigacaoId, comprovante } }: { obrigacao: ObrigacaoDaEmpresa }) {
  const { orgId, podeAgir } = useCentralDoAmbiente()
  const notify = useToast()
  const { indo, erro, rodar } = useAcaoDaCentral()
  const seletor = useRef<HTMLInputElement>(null)
  const [vendo, setVendo] = useState(false)
  // The document id is also what the attachment button and the viewer receive as `url`. While it
  // is missing, the action button opens the file picker; once it exists, the same button removes
  // the receipt.
  const guardado = comprovante?.documentoId

  // Serves both actions: a file means attach, null means remove. The path joins the folder of this
  // obligation to a stamped version of the file's name.
  async function anexarComprovante(arquivo: File | null) {
    const pasta = pastaDoAmbiente(PASTA_DOS_COMPROVANTES, obrigacaoId)
    const documentoId = arquivo ? `${pasta}/${nomeComCarimbo(arquivo.name, 'comprovante')}` : ''
    async function gravar() {
      // The upload has to finish before the obligation points to the file. If it fails, the
      // exception skips both the server call and the toast, and the record keeps what it had.
      if (arquivo) await enviarArquivo(documentoId, arquivo, { contentType: arquivo.type }, 'O envio do comprovante')
      await gravarComprovante({ orgId, obrigacaoId, documentoId })
      notify(arquivo ? 'Comprovante anexado — o contador vê só "Comprovante anexado".' : 'Comprovante retirado.')
    }
    await rodar(obrigacaoId, gravar, arquivo ? 'anexar o comprovante' : 'retirar o comprovante')
  }

  return (
    <div className="flex flex-wrap items-center gap-2">
      {guardado && <BotaoDoAnexo url={guardado} aoVer={() => setVendo(true)} />}
      {podeAgir && (
        <Botao
          variante="escritorio"
          disabled={!!indo}
          onClick={() => (guardado ? anexarComprovante(null) : seletor.current?.click())}
        >
          {indo ? 'Gravando…' : guardado ? 'Retirar' : 'Anexar'}
        </Botao>
      )}
      <SeletorDeArquivo ref={seletor} accept="application/pdf,image/*" aoEscolher={([um]) => anexarComprovante(um)} />
      {erro && (
        <p role="alert" className="basis-full text-xs whitespace-normal text-red-700">
          {erro}
        </p>
      )}
      {vendo && <VisualizadorDeAnexo url={guardado} aoFechar={() => setVendo(false)} />}
    </div>
  )
}

export function AgendaDoAmbiente() {
  const { empresas, tentarEmpresas } = useCentralDoAmbiente()
  const { data, carregando, erro } = useCollection<ObrigacaoDaEmpresa>(AGENDA)
  // The error is tested before the loading state and before the table, so a failed read is not
  // taken for an empty agenda.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler a agenda')} aoTentar={tentarEmpresas} />
  if (carregando) return <Esqueleto linhas={5} altura="h-12" />
  // A company that is not in the list gives undefined, and the row stays in the table without a
  // company name.
  const empresaDe = ({ empresaId }: ObrigacaoDaEmpresa) => empresas.find(({ id }) => id === empresaId)?.nome
  // Built on each render because the company accessor depends on the `empresas` just read; the
  // shared columns need nothing from this component.
  const colunas: Coluna<ObrigacaoDaEmpresa>[] = [
    ...colunasDaAgenda,
    { key: 'empresa', header: 'Empresa', sortable: true, accessor: empresaDe },
    { key: 'comprovante', header: 'Comprovante', render: uma => <Comprovante obrigacao={uma} /> },
  ]
  return (
    <section>
      <CabecalhoDoCartao apoio="Quem marca é o contador. Do comprovante que você anexar, ele vê só que existe.">
        Obrigações das empresas
      </CabecalhoDoCartao>
      <DataTable
        columns={colunas}
        data={ordenarAgenda(data, hoje())}
        pageSize={50}
        getRowId={({ id }) => id}
        emptyMessage="A agenda de uma empresa aparece quando um contador passa a atendê-la."
      />
    </section>
  )
}
