/*
 * Lists the group's companies in a table and opens the window that creates or edits one. The
 * companies and the staff are read separately: the staff only feed the headcount, so a failure
 * there leaves the table usable. Deleting first looks for records in the company's name and, when
 * there are some, offers deactivation instead. What the person may do is decided here and passed
 * down as handlers, absent when not allowed. An id in the address opens that company's window by
 * itself.
 */
import { Building2, Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useSearchParams } from 'react-router'
import { TELAS_DOS_CAMPOS } from '@/data/contador/mapeamentos'
import { updateItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { estilosDaTabela } from '@/data/ui/listas/tabela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { FaixaDaCentral } from '@/shell/contador/FaixaDaCentral'
import { useQuadroDaEquipe } from '../equipe/useQuadroDaEquipe'
import { estaAtivaEm } from '../situacaoDaPessoa'
import type { Empresa, Funcionario } from '../tipos'
import { podeMexerNasEmpresas } from './direitos'
import { excluirEmpresa, registrosDaEmpresa } from './excluirEmpresa'
import { JanelaDaEmpresa } from './JanelaDaEmpresa'
import { LinhaDaEmpresa } from './LinhaDaEmpresa'
import { PoliticaDeTransferencia } from './PoliticaDeTransferencia'

/** Quem está no quadro hoje, por empresa. */
function contarPessoas(pessoas: readonly Funcionario[]): Map<string, number> {
  // People without a company, or no longer active, are skipped. A company with nobody gets no
  // entry at all, so whoever reads the map must supply the zero.
  const contagem = new Map<string, number>()
  for (const pessoa of pessoas)
    if (pessoa.empresaId && estaAtivaEm(pessoa))
      contagem.set(pessoa.empresaId, (contagem.get(pessoa.empresaId) ?? 0) + 1)
  return contagem
}

/** Devolve o aviso do que foi feito; nada, quando a pessoa desiste. */
async function excluirOuDesativar({ id, nome, ativo }: Empresa): Promise<string | null> {
  // An empty summary means that nothing was found in the company's name, and only then is deletion
  // offered. 'continua' is the text about what stays running, shown before deactivating.
  const { resumo: registros, continua } = await registrosDaEmpresa(id)
  if (!registros) {
    const confirmada = await pedirConfirmacao({
      titulo: `Excluir ${nome}?`,
      tom: 'perigo',
      mensagem: 'Nada foi feito em nome desta empresa. O cadastro dela some.',
      confirmar: 'Excluir',
    })
    // Null tells the caller that nothing was done, so there is nothing to announce.
    if (!confirmada) return null
    await excluirEmpresa(id)
    return 'Empresa excluída.'
  }
  // An inactive company with records has no step left to offer, so this fails with the reason. The
  // comparison is with false on purpose: a company without the field counts as active.
  if (ativo === false) throw new Error(`${nome} não pode ser excluída: há registros em nome dela (${registros}).`)
  const confirmada = await pedirConfirmacao({
    titulo: `${nome} não pode ser excluída`,
    tom: 'atencao',
    mensagem: `Há registros em nome dela: ${registros}. Desativada, ela continua nos papéis antigos e sai das escolhas novas.\n\n${continua}`,
    confirmar: 'Desativar',
  })
  if (!confirmada) return null
  // Writes just this one field; the records and the rest of the company stay as they are.
  await updateItem('empresas', id, { ativo: false })
  return 'Empresa desativada.'
}

/**
 * The order has to match the cells in LinhaDaEmpresa. The columns hidden on narrow screens are
 * repeated there under the name, and the titles also serve as keys, so they must differ from one
 * another.
 */
const COLUNAS = [
  { titulo: 'Empresa' },
  { titulo: 'CNPJ', classe: 'max-md:hidden' },
  { titulo: 'Pessoas', classe: 'text-right max-md:hidden' },
  { titulo: 'Cadastro', classe: 'max-md:hidden' },
  { titulo: 'Situação' },
]

export function EmpresasPage() {
  const { ator } = useAuth()
  const { gravar } = useGravacao()
  const { data, carregando, erro } = useCollection('empresas')
  const { data: pessoas, carregando: contando, erro: semContagem } = useQuadroDaEquipe()
  // Three states in one value: null is a closed window, an object with a null company is a new
  // registration, and an object with a company is an edit.
  const [aberta, setAberta] = useState<{ empresa: Empresa | null } | null>(null)
  const [endereco] = useSearchParams()
  // Remembers which company the address has already opened. Without it, closing the window would
  // open it again at once, since the id is still in the address.
  const [jaAberta, setJaAberta] = useState('')
  const pedida = data.find(({ id }) => id === endereco.get('id'))
  // State is set while drawing, which React accepts only under a condition that soon turns false;
  // recording the id first does that. Until the list arrives 'pedida' is undefined and nothing
  // opens.
  if (pedida && pedida.id !== jaAberta) {
    setJaAberta(pedida.id)
    setAberta({ empresa: pedida })
  }
  // toSorted returns a new array, so the list owned by the reading hook is not reordered.
  const empresas = useMemo(() => data.toSorted((a, b) => compararTexto(a.nome, b.nome)), [data])
  const pessoasPorEmpresa = useMemo(() => contarPessoas(pessoas), [pessoas])

  // Without the right to insert this is false, which React draws as nothing. The same button goes
  // beside the title when there are companies and inside the empty notice when there are none.
  const botaoDeNova = podeMexerNasEmpresas(ator, 'inserir') && (
    <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAberta({ empresa: null })}>
      Nova empresa
    </Botao>
  )

  // An error wins over everything, and the skeleton appears only while there is nothing to show,
  // so a reload keeps the rows in place. In the headcount, a dash means the staff could not be
  // read and an ellipsis that they are still loading; a zero is a real count.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Empresas do Grupo"
        subtitulo="Cada CNPJ que emprega, recebe e emite nota."
        acoes={empresas.length > 0 && botaoDeNova}
      />
      <FaixaDaCentral alcance="empresas" tela={TELAS_DOS_CAMPOS.empresa} />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as empresas')} />
      ) : carregando && empresas.length === 0 ? (
        <Painel>
          <div className="p-4">
            <Esqueleto linhas={4} altura="h-8" />
          </div>
        </Painel>
      ) : empresas.length === 0 ? (
        <Painel>
          <Vazio
            icone={<Building2 />}
            titulo="Nenhuma empresa cadastrada"
            dica="Comece pelo CNPJ: o nome e o endereço vêm da Receita."
            acao={botaoDeNova}
          />
        </Painel>
      ) : (
        <div className={estilosDaTabela.caixa}>
          <table className={estilosDaTabela.tabela}>
            <thead>
              <tr>
                {COLUNAS.map(({ titulo, classe }) => (
                  <th key={titulo} scope="col" className={juntarClasses(estilosDaTabela.th, classe)}>
                    {titulo}
                  </th>
                ))}
                <th scope="col" className={estilosDaTabela.th}>
                  <span className="sr-only">Ações</span>
                </th>
              </tr>
            </thead>
            <tbody>
              {empresas.map(empresa => (
                <LinhaDaEmpresa
                  key={empresa.id}
                  empresa={empresa}
                  pessoas={
                    semContagem
                      ? '—'
                      : contando
                        ? '…'
                        : (pessoasPorEmpresa.get(empresa.id) ?? 0).toLocaleString('pt-BR')
                  }
                  aoEditar={podeMexerNasEmpresas(ator, 'editar') ? () => setAberta({ empresa }) : undefined}
                  aoExcluir={
                    podeMexerNasEmpresas(ator, 'excluir')
                      ? () => void gravar(() => excluirOuDesativar(empresa), 'excluir a empresa', empresa.id)
                      : undefined
                  }
                />
              ))}
            </tbody>
          </table>
        </div>
      )}
      <PoliticaDeTransferencia empresas={empresas} />
      {aberta && <JanelaDaEmpresa empresa={aberta.empresa} empresas={empresas} aoFechar={() => setAberta(null)} />}
    </Pagina>
  )
}
