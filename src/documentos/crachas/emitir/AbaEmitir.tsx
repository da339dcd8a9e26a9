/*
 * Tab where people are marked on a filtered list and their badges are sent to print. Staff,
 * postings, posts and clients are joined into one list of people; filters narrow what is shown,
 * while the marks are kept apart by id. From the marked people and the model chosen for each
 * company come the lots to print and those left out with a reason. Printing hands both to the
 * emission hook, and a dialog then asks whether the paper came out well, since a yes invalidates
 * the earlier badges.
 */
import { Printer } from 'lucide-react'
import { useMemo, useState } from 'react'
import { LOTACOES_ATIVAS } from '@/cadastro/lista/useRegistrosDaLista'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { quantidadeComNome } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Janela } from '@/data/ui/janelas/Janela'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Painel } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { empresasComAssinatura } from '../guardar/assinaturaDaEmpresa'
import type { CrachasConfig, ModeloDeCracha } from '../tipos'
import {
  avisosDaPessoa,
  filtrarPessoas,
  opcoesDosFiltros,
  type PessoaDaEmissao,
  pessoasDaEmissao,
  SEM_FILTROS,
} from './pessoasDaEmissao'
import { type ForaDaEmissao, fraseDosIncompletos, modeloPreferido, separarEmLotes } from './separarEmLotes'
import { useEmissao } from './useEmissao'

/**
 * Order of the filters on screen. Each key must exist both in the filter values and in the options
 * computed from the people; the const assertion keeps the keys as exact names so that the lookups
 * are type-checked.
 */
const FILTROS = [
  ['empresa', 'Empresa'],
  ['posto', 'Posto'],
  ['cliente', 'Cliente'],
  ['funcao', 'Função'],
  ['situacao', 'Situação'],
] as const

interface Props {
  config: CrachasConfig | null
  modelos: readonly ModeloDeCracha[]
  empresas: readonly Empresa[]
  /**
   * When false the list, marks and model choice still work, but a sentence takes the place of the
   * print button.
   */
  podeEmitir: boolean
  /** O id do modelo aberto no estúdio com mudanças por salvar. */
  porSalvar: readonly string[]
}

function usePessoasDaEmissao(dia: string) {
  // This reading alone sets the loading, error and no-access states of the tab. The other three
  // add details to the people, and the list does not wait for them.
  const { data: fichas, carregando, erro, semAcesso } = useCollection('funcionarios')
  const { data: lotacoes } = useCollection('escalas', LOTACOES_ATIVAS)
  const { data: postos } = useCollection('postos')
  const { data: clientes } = useCollection('clientes')
  const { pertenceEmpresa } = useEmpresa()
  const pessoas = useMemo(() => {
    // Records are cut down to the companies in the current scope before being joined, so marks,
    // filters, counts and lots can only involve those people.
    const daEmpresa = fichas.filter(({ empresaId }) => pertenceEmpresa(empresaId))
    return pessoasDaEmissao({ fichas: daEmpresa, lotacoes, postos, clientes }, dia)
  }, [fichas, lotacoes, postos, clientes, pertenceEmpresa, dia])
  return { pessoas, carregando, erro, semAcesso }
}

export function AbaEmitir({ config, modelos, empresas, podeEmitir, porSalvar }: Props) {
  // The day is taken once, when the tab opens. Filters, options and row warnings then judge by the
  // same date, even if the tab stays open past midnight.
  const [dia] = useState(hoje)
  const { pessoas, carregando, erro, semAcesso } = usePessoasDaEmissao(dia)
  const [filtros, mudar] = useFiltrosDaTela(SEM_FILTROS)
  // Marks are independent of the filters. Mark three people, then search for one of them, and
  // three are still printed.
  const { ids, marca, definir } = useMarcados()
  // Holds only choices made by hand, keyed by company id; a company absent from here uses its
  // preferred model.
  const [escolhaPorEmpresa, escolher] = useState<Record<string, string>>({})
  // Matters on narrow screens, where the model selectors stay folded to leave room for the list;
  // wide ones show them regardless.
  const [verModelos, setVerModelos] = useState(false)
  // Owns the printing and the question that follows. While an answer is pending the dialog stays
  // open, and closing it counts as a no, so the earlier badges are not invalidated by accident.
  // Its buttons are disabled while the answer is being saved.
  const emissao = useEmissao(config)
  // Options come from the whole staff rather than the filtered list, so picking one filter does
  // not empty the choices of the others.
  const opcoes = useMemo(() => opcoesDosFiltros(pessoas, empresas, dia), [pessoas, empresas, dia])
  const achadas = useMemo(() => filtrarPessoas(pessoas, filtros, dia), [pessoas, filtros, dia])
  // Starts from the people and keeps the marked ones, so an id that is marked but no longer on the
  // staff is ignored. The total feeds the button's label. At zero the label just drops the number
  // and the button stays enabled, so emitir can be called with nothing to print.
  const { lotes, fora, total } = useMemo(
    () =>
      separarEmLotes({
        pessoas: pessoas.flatMap(({ ficha }) => (ids.has(ficha.id) ? [ficha] : [])),
        empresas,
        modelos,
        escolhaPorEmpresa,
        empresasComAssinatura: empresasComAssinatura(config),
      }),
    [pessoas, ids, empresas, modelos, escolhaPorEmpresa, config],
  )
  // Shown only when not empty, and followed on screen by a full stop and another sentence, so the
  // phrase must come without its own final stop.
  const incompletos = fraseDosIncompletos(lotes)
  // The chosen id is looked up among the current models, so a choice whose model has since been
  // removed falls back to the preferred one. The result may be undefined, which the selector turns
  // into an empty value and the rows accept.
  const modeloDe = (empresaId = '') =>
    modelos.find(({ id }) => id === escolhaPorEmpresa[empresaId]) ?? modeloPreferido(modelos, empresaId)

  // The early returns have to stay below the hooks above: React needs the same hooks to run in the
  // same order on every render.
  if (semAcesso) return <Aviso gravidade="info">{semAcesso}</Aviso>
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler a equipe')} />
  // Waits for loading to finish, or the message about an empty staff would flash before the
  // records arrive.
  const semEquipe = !carregando && !pessoas.length
  // The length test is needed because every() is true for an empty list, which would show the box
  // ticked when the filters find nobody.
  const todasMarcadas = achadas.length > 0 && achadas.every(({ ficha }) => ids.has(ficha.id))
  // Companies with at least one marked person, filtered or not, so a selector appears for each
  // model choice that affects the printing.
  const daSelecao = empresas.filter(({ id }) =>
    pessoas.some(({ ficha }) => ids.has(ficha.id) && ficha.empresaId === id),
  )
  return (
    <div className="grid items-start gap-4 lg:grid-cols-[minmax(0,1fr)_22rem]">
      <div className="flex min-w-0 flex-col gap-3">
        {!semEquipe && (
          <FiltrosDaLista
            busca={
              <CaixaDeBusca
                valor={filtros.busca}
                aoMudar={busca => mudar({ busca })}
                placeholder="Buscar pessoa, matrícula ou posto…"
              />
            }
            filtros={FILTROS.map(([campo, rotulo]) => ({
              rotulo,
              valor: filtros[campo],
              // Changes one filter by its key and leaves the others alone; clearing passes the
              // full empty set instead.
              aoMudar: valor => mudar({ [campo]: valor }),
              opcoes: opcoes[campo],
            }))}
            mostrando={achadas.length}
            total={pessoas.length}
            nomeDoItem={['pessoa', 'pessoas']}
            aoLimpar={() => mudar(SEM_FILTROS)}
          />
        )}
        {carregando ? (
          <Esqueleto linhas={8} altura="h-14" />
        ) : semEquipe ? (
          <Painel>
            <MensagemVazia message="Ninguém na equipe ainda." />
          </Painel>
        ) : (
          <div data-sem-aviso className="cartao p-0">
            <LinhaDeMarcar
              checked={todasMarcadas}
              disabled={!achadas.length}
              aoMudar={sim => {
                // Mark-all touches only the people the filters show. With A, B and X marked and A,
                // B, C listed, ticking gives X, A, B, C and unticking leaves X.
                const daLista = achadas.map(({ ficha }) => ficha.id)
                // Listed ids are taken out first, so adding them back creates no duplicates and
                // removing them needs no second pass.
                const outras = [...ids].filter(id => !daLista.includes(id))
                definir(sim ? [...outras, ...daLista] : outras)
              }}
              className="border-b border-slate-200 bg-slate-50 px-3"
            >
              Marcar todos da lista
            </LinhaDeMarcar>
            {achadas.length ? (
              <ListaLonga itens={achadas} idDe={({ ficha }) => ficha.id}>
                {pessoa => (
                  <LinhaDaPessoa pessoa={pessoa} dia={dia} modelo={modeloDe(pessoa.ficha.empresaId)} marca={marca} />
                )}
              </ListaLonga>
            ) : (
              <MensagemVazia message="Ninguém com estes filtros." />
            )}
          </div>
        )}
      </div>
      <aside className="cartao sticky bottom-3 z-10 flex min-w-0 flex-col gap-3 max-lg:max-h-[60dvh] max-lg:overflow-y-auto max-lg:shadow-xl lg:top-4">
        {daSelecao.length > 0 && (
          <Botao
            variante="fantasma"
            aria-expanded={verModelos}
            className="self-start lg:hidden"
            onClick={() => setVerModelos(!verModelos)}
          >
            {verModelos ? 'Esconder os modelos' : 'Escolher o modelo'}
          </Botao>
        )}
        {daSelecao.map(empresa => (
          <CampoForm
            key={empresa.id}
            label={`Modelo · ${empresa.nome}`}
            className={juntarClasses(!verModelos && 'max-lg:hidden')}
          >
            <Selecao
              opcoes={modelos.filter(({ empresaId }) => empresaId === empresa.id)}
              value={modeloDe(empresa.id)?.id ?? ''}
              aoEscolher={id => escolher({ ...escolhaPorEmpresa, [empresa.id]: id })}
            />
          </CampoForm>
        ))}
        {fora.length > 0 && <FicaDeFora fora={fora} />}
        {podeEmitir && incompletos && <Aviso>{incompletos}. Complete a ficha antes, se eles têm de os mostrar.</Aviso>}
        {emissao.falha && <Aviso gravidade="impede">{emissao.falha}</Aviso>}
        {podeEmitir ? (
          <Botao
            icone={<Printer aria-hidden size={16} />}
            disabled={emissao.emitindo || semEquipe}
            onClick={() => void emissao.emitir(lotes, fora, porSalvar)}
          >
            {emissao.emitindo
              ? 'Montando os crachás…'
              : total
                ? `Imprimir ${quantidadeComNome(total, 'crachá', 'crachás')}`
                : 'Imprimir crachás'}
          </Botao>
        ) : (
          <p className="text-sm text-slate-600">
            O seu acesso só consulta. Quem pode inserir dados imprime os crachás.
          </p>
        )}
        {podeEmitir && !ids.size && !semEquipe && (
          <p className="text-sm text-slate-600">Marque na lista quem vai receber o crachá.</p>
        )}
      </aside>
      {emissao.pendente && (
        <Janela
          open
          title="Os crachás saíram bem na impressora?"
          salvando={emissao.respondendo}
          aoFechar={() => void emissao.responder(false)}
          footer={
            <>
              <Botao variante="secundario" disabled={emissao.respondendo} onClick={() => void emissao.responder(false)}>
                Não, nada saiu
              </Botao>
              <Botao disabled={emissao.respondendo} onClick={() => void emissao.responder(true)}>
                {emissao.respondendo ? 'Confirmando…' : 'Sim, saíram bem'}
              </Botao>
            </>
          }
        >
          <p className="text-sm text-slate-700">
            Com o "sim", os crachás que estas pessoas já tinham deixam de valer: quem apontar o celular para eles lê
            "crachá inválido".
          </p>
        </Janela>
      )}
    </div>
  )
}

interface PropsDaLinha {
  pessoa: PessoaDaEmissao
  dia: Dia
  /**
   * Undefined when no model was found for the person's company; the warnings are worked out with
   * that in view.
   */
  modelo: ModeloDeCracha | undefined
  marca: ReturnType<typeof useMarcados>['marca']
}

function LinhaDaPessoa({ pessoa: { ficha, lotacoes }, dia, modelo, marca }: PropsDaLinha) {
  // Dropping the missing half avoids a loose separator: Portaria with client Alfa and Ronda
  // without one read "Portaria · Alfa, Ronda". Someone with no posting shows the job title, and
  // failing that "sem posto".
  const postos = lotacoes.map(({ postoNome, clienteNome }) => [postoNome, clienteNome].filter(Boolean).join(' · '))
  return (
    <LinhaDeMarcar
      {...marca(ficha.id)}
      className="border-b border-slate-100 px-3"
      detalhe={
        <>
          {postos.join(', ') || ficha.cargo || 'sem posto'}{' '}
          {avisosDaPessoa(ficha, modelo, dia).map(({ texto, grave }) => (
            <span
              key={texto}
              className={juntarClasses('ml-1 font-medium whitespace-nowrap', grave ? 'text-red-700' : 'text-amber-800')}
            >
              {texto}{' '}
            </span>
          ))}
        </>
      }
    >
      {ficha.nome}
    </LinhaDeMarcar>
  )
}

/** Um motivo costuma valer para muita gente: diz-se uma vez, com os nomes embaixo. */
const FicaDeFora = ({ fora }: { fora: readonly ForaDaEmissao<Funcionario>[] }) => (
  <section>
    <h3 className="mb-1.5 text-sm font-semibold text-slate-900">Fica de fora</h3>
    <ul className="flex flex-col gap-2">
      {[...agruparPor(fora, ({ motivo }) => motivo)].map(([motivo, quem]) => (
        <li key={motivo}>
          <Aviso>
            {motivo}
            <details className="mt-1">
              <summary className="cursor-pointer text-xs">
                {quantidadeComNome(quem.length, 'pessoa', 'pessoas')}
              </summary>
              <p className="text-xs">{quem.map(({ funcionario }) => funcionario.nome).join(', ')}</p>
            </details>
          </Aviso>
        </li>
      ))}
    </ul>
  </section>
)
