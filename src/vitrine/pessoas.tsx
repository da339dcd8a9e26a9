/*
 * Shows the people components working together on sample data, with no server call made here. The
 * lists are derived once at module level from the generated people, so they keep the same identity
 * between renders, and the component holds just what the visitor changes. The responsible person
 * is one piece of state with two ways in, the field on the page and the picker in the window.
 * Actions that would open a record elsewhere only raise a notice. The checkup card sits in its own
 * in-memory router, so navigation inside it leaves the browser's address alone.
 */
import { useState } from 'react'
import { MemoryRouter } from 'react-router'
import { EscolhaDeQuem } from '@/cadastro/equipe/EscolhaDeQuem'
import { ESCOLHA_VAZIA, type PessoaDaEscolha } from '@/cadastro/equipe/escolha'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { CartaoDeCheckup } from '@/data/ui/pessoas/CartaoDeCheckup'
import { Pendencias } from '@/data/ui/pessoas/Pendencias'
import { AvisoDeDocumentoExistente, AvisoDeRepetidos } from '@/data/ui/pessoas/repetidos'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { CLIENTES, EMPRESAS, PESSOAS, POSTOS } from './pessoasDeExemplo'

/**
 * Splits each generated person in two: posto is taken out and flattened into principal, and the
 * remaining fields become ficha. The client lookup can't miss, because each post takes its
 * clienteId from an entry of CLIENTES. Every third person, starting with the first, gets 5x2 and
 * the others 12x36.
 */
const QUADRO: PessoaDaEscolha[] = PESSOAS.map(({ posto, ...ficha }, i) => ({
  ficha,
  principal: {
    postoId: posto.id,
    postoNome: posto.nome,
    clienteId: posto.clienteId,
    clienteNome: CLIENTES.find(({ id }) => id === posto.clienteId)!.nome,
  },
  jornada: i % 3 ? '12x36' : '5x2',
}))

/**
 * Only Afastado counts as inactive here; someone on Férias stays an ordinary option.
 */
const OPCOES = PESSOAS.map(({ id, nome, cargo, matricula, status }) => ({
  id,
  nome,
  detalhe: `${cargo} · mat. ${matricula}`,
  inativo: status === 'Afastado',
}))

/**
 * The first two records hold the same CPF digits, one with punctuation and one without, under
 * slightly different names, so they form a repeated pair. The third has a CPF of its own.
 */
const FICHAS = [
  { id: 'a', nome: 'Antônia Ferreira', cpf: '529.982.247-25' },
  { id: 'b', nome: 'Antonia Ferreira Lima', cpf: '52998224725' },
  { id: 'c', nome: 'Josué Batista', cpf: '111.444.777-35' },
]

/**
 * Must be rendered under ProvedorDeAvisos, which comes from the same module as useToast;
 * principal.tsx puts it around the whole page.
 */
export function SecaoDePessoas() {
  const notify = useToast()
  // Starts from the empty choice with one client already set, cliente-1. The spread has to come
  // first, or its own clienteId would replace this one.
  const [escolha, setEscolha] = useState({ ...ESCOLHA_VAZIA, clienteId: CLIENTES[1]!.id })
  // Holds an id, not the person, to match the ids in OPCOES. Index 41 exists because PESSOAS has
  // 5000 entries, and its status is Ativo.
  const [pessoa, setPessoa] = useState(PESSOAS[41]!.id)
  const [trocando, setTrocando] = useState(false)
  // Starts with the CPF of the first two records in FICHAS, so the notice below the field has a
  // match to work with from the first render. Each edit passes the new text on to it.
  const [cpf, setCpf] = useState('529.982.247-25')
  // Shared by the two pending items under Documentos.
  const corrigir = { rotulo: 'Corrigir', aoClicar: () => notify('Abriria a ficha na aba certa.') }
  return (
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <Cartao>
        <CartaoTitulo>Quem recebe</CartaoTitulo>
        <EscolhaDeQuem
          pessoas={QUADRO}
          clientes={CLIENTES}
          postos={POSTOS}
          empresas={EMPRESAS}
          valor={escolha}
          aoMudar={setEscolha}
        />
      </Cartao>
      <div className="flex min-w-0 flex-col gap-4">
        <Cartao>
          <CartaoTitulo
            acoes={
              <Botao variante="escritorio" onClick={() => setTrocando(true)}>
                Trocar o responsável
              </Botao>
            }
          >
            Uma pessoa e o documento que já existe
          </CartaoTitulo>
          <div className="flex flex-col gap-3">
            <CampoForm label="Responsável">
              <SeletorPessoa id="responsavel" opcoes={OPCOES} valor={pessoa} aoMudar={setPessoa} permiteVazio />
            </CampoForm>
            <CampoForm label="CPF">
              <CampoTexto value={cpf} aoMudar={setCpf} inputMode="numeric" />
            </CampoForm>
            <AvisoDeDocumentoExistente
              colecao="funcionarios"
              dados={{ cpf }}
              itens={FICHAS}
              aoAbrir={({ nome }) => notify(`Abriria a ficha de ${nome}.`)}
            />
          </div>
        </Cartao>
        <AvisoDeRepetidos
          colecao="funcionarios"
          itens={FICHAS}
          aoAbrir={({ nome }) => notify(`Abriria a ficha de ${nome}.`)}
        />
        <Pendencias
          ordemDosGrupos={['Documentos']}
          itens={[
            {
              chave: 'cnv',
              grupo: 'Documentos',
              gravidade: 'impede',
              titulo: 'CNV vencida',
              sobre: 'Josué Batista, vigilante no Hospital São Lucas — Centro',
              detalhe: 'Venceu em 02/03/2024. Sem ela, a pessoa não pode assumir posto armado.',
              acao: corrigir,
            },
            {
              chave: 'aso',
              grupo: 'Documentos',
              gravidade: 'atencao',
              titulo: 'Exame vence em 12 dias',
              acao: corrigir,
            },
            { chave: 'foto', grupo: 'Cadastro', gravidade: 'info', titulo: 'Sem foto', sobre: 'Célia Nogueira' },
          ]}
        />
        <MemoryRouter>
          <CartaoDeCheckup
            titulo="Saúde do cadastro"
            rodape="conferido hoje às 08:10"
            resultado={{
              nota: 74,
              itens: [
                {
                  chave: '1',
                  texto: '3 pessoas sem CPF',
                  acao: 'complete antes de fechar a folha',
                  destino: 'funcionarios',
                  gravidade: 'alto',
                },
                {
                  chave: '2',
                  texto: '12 postos sem cerca no mapa',
                  acao: 'marque o lugar de cada um',
                  destino: 'postos',
                  gravidade: 'medio',
                },
              ],
            }}
          />
        </MemoryRouter>
      </div>
      <Janela open={trocando} aoFechar={() => setTrocando(false)} title="Quem fica responsável">
        <SeletorPessoa
          rotulo="Responsável"
          opcoes={OPCOES}
          valor=""
          abrirAoMontar
          aoMudar={id => {
            // Writes the same state as the field on the page, so the person picked in the window
            // appears there too.
            setPessoa(id)
            // Choosing is also confirming: the window closes with the choice, and React applies
            // both updates in one render.
            setTrocando(false)
          }}
        />
      </Janela>
    </div>
  )
}
