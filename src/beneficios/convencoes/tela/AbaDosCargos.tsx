/*
 * Lists each cargo with its benefit category, how that category was reached and the instruments it
 * follows, and lets an editor answer or clear it. An answer goes from the select to responder,
 * which builds the change, asks for confirmation with the people affected and only then writes.
 * The list needs the employee records for its counts, and the instruments part waits for its own
 * collections, so the screen fills in by stages. The date used throughout is today.
 */
import { useMemo } from 'react'
import { nomesDoCargo } from '@/cadastro/cargos'
import { categoriaValida, chavesDasCategorias, NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { definirCategoriaDaFuncao } from '@/cadastro/cargos/categoriasDosCargos'
import { confirmarCargos } from '@/cadastro/cargos/confirmarCategorias'
import { regrasNaData } from '@/convencoes/regua/chaves'
import { funcaoPeloNome } from '@/convencoes/regua/enquadrarPessoa'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useColecaoConferida, useCollection } from '@/data/leituras/ganchos'
import { comInicialMaiuscula, pluralizar } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { textoCasa } from '@/data/ui/listas/busca'
import { BarraFiltros } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type CargoECategoria, cargosPorCategoria } from '../cargosPorCategoria'
import { instrumentosDaCategoriaPorEmpresa } from '../instrumentosDaCategoria'
import { InstrumentosDoCargo } from './InstrumentosDoCargo'
import type { TelaDasConvencoes } from './useConvencoesDoBeneficio'

/**
 * Typed as a Record over situacao, so a new situation without a tone fails to compile.
 */
const TONS: Record<CargoECategoria['situacao'], Tom> = {
  pendente: 'grave',
  palpite: 'atencao',
  enquadramento: 'info',
  respondido: 'ok',
}

interface PropsDaLinha {
  linha: CargoECategoria
  /**
   * True while the employee records are loading or failed; the count is then replaced by a waiting
   * text, since zero would be misleading.
   */
  contando: boolean
  travada: boolean
  aoResponder: (categoria: string) => void
}

function Cargo({ linha, contando, travada, aoResponder }: PropsDaLinha) {
  const { cargo, situacao, pessoas, exemplos, categoria, palpite, porque, respondidoPor } = linha
  // The ellipsis appears only when there are more people than examples: 5 people with 3 examples
  // ends in '…', 3 with 3 does not.
  const quais = exemplos.length ? `: ${exemplos.join(', ')}${pessoas > exemplos.length ? '…' : ''}` : ''
  // The select holds a value only when someone has answered. A guess shows up as the label of the
  // empty option, so it is never mistaken for an answer, and picking that option clears an
  // existing one.
  return (
    <div className="flex flex-wrap items-start gap-x-4 gap-y-2">
      <div className="min-w-0 flex-1 basis-72 text-xs text-slate-600">
        <h3 className="mb-0.5 text-sm font-semibold text-slate-900">
          {cargo} <Selo tom={TONS[situacao]}>{situacao}</Selo>
        </h3>
        <p>{contando ? 'Contando as pessoas…' : `${pluralizar(pessoas, 'pessoa', 'pessoas')}${quais}`}</p>
        <p>
          {comInicialMaiuscula(porque)}
          {respondidoPor && ` — ${respondidoPor.porNome}, ${diaBr(respondidoPor.em)}`}.
        </p>
      </div>
      <div className="w-full sm:w-80">
        <Selecao
          aria-label={`Categoria de ${cargo}`}
          disabled={travada}
          value={situacao === 'respondido' ? categoria! : ''}
          aoEscolher={aoResponder}
          vazio={palpite ? `Palpite: ${NOMES_DAS_CATEGORIAS[palpite]}` : 'Sem resposta'}
          opcoes={chavesDasCategorias.map(chave => ({ id: chave, nome: NOMES_DAS_CATEGORIAS[chave] }))}
        />
      </div>
    </div>
  )
}

export function AbaDosCargos({ tela }: { tela: TelaDasConvencoes }) {
  const { config, podeEditar, gravando, gravar, quem } = tela
  const notify = useToast()
  const hoje = diaDeHoje()
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  const fichas = useColecaoConferida('funcionarios')
  const instrumentos = useCollection('instrumentos')
  const empresas = useCollection('empresas')
  const postos = useCollection('postos').data
  // Memoised so that the name lookup is rebuilt only when the postos change, not on each key typed
  // in the search.
  const nomesDosPostos = useMemo(() => new Map(postos.map(({ id, nome }) => [id, nome])), [postos])
  const todas = useMemo(
    () => cargosPorCategoria({ config, funcionarios: fichas.data, hoje }),
    [config, fichas.data, hoje],
  )
  // The search also matches the reason and the situation, so typing 'pendente' finds the cargos
  // still waiting.
  const linhas = todas.filter(({ cargo, porque, situacao }) => textoCasa(busca, cargo, porque, situacao))
  const falha = fichas.erro ?? instrumentos.erro ?? empresas.erro
  // An error counts as not having the records, because the data can't then support a head count.
  const semFichas = fichas.carregando || !!fichas.erro
  // The instruments of a cargo are held back until both collections have arrived, as a partial
  // list would read as if a company had none.
  const comInstrumentos = !falha && !instrumentos.carregando && !empresas.carregando

  async function responder(cargo: string, chave: string) {
    // The empty option isn't a valid category and becomes an empty name, which is how an answer is
    // removed.
    const nome = categoriaValida(chave) ? NOMES_DAS_CATEGORIAS[chave] : ''
    const mudanca = definirCategoriaDaFuncao(config, cargo, nome, quem())
    // A refused change ends here with its own message, before any question is asked.
    if ('erro' in mudanca) return notify(mudanca.erro, 'error')
    // Only a change to what is paid today needs the records, since the confirmation has to say how
    // many people are affected. Other changes go on without them.
    if (mudanca.mudaODinheiroDeHoje && semFichas)
      return notify(
        'Ainda carregando as fichas — sem elas não dá para dizer quantas pessoas mudam de vale. Tente de novo em alguns segundos.',
        'error',
      )
    // The list of changes stays empty when neither today's money nor the category of the function
    // changes. 'depois' is the current config with the patch laid over it, so both sides can be
    // compared.
    const cargos = await confirmarCargos({
      antes: config,
      depois: { ...config, ...mudanca.patch },
      mudancas: mudanca.mudaODinheiroDeHoje || mudanca.mudaACategoriaDaFuncao ? [{ cargo, ...mudanca }] : [],
      pessoas: fichas.data,
      aMesma: 'A categoria é a mesma de Sindicatos e Convenções → Funções',
    })
    // No cargos means the confirmation did not go through, and nothing is written.
    if (!cargos) return
    // The confirmed cargos come after the patch on purpose: they replace any cargos the patch
    // itself carries.
    await gravar(
      { ...mudanca.patch, cargos },
      nome ? `"${cargo}" = ${nome.toLowerCase()}.` : `"${cargo}" voltou ao palpite do sistema.`,
    )
  }

  // Takes the category by its display name, not its key, as the call below shows. The rules in
  // force today are spread in from the same config that the list uses.
  const seguidos = (cargo: string, categoria: string) => (
    <InstrumentosDoCargo
      {...regrasNaData(config, hoje)}
      categoria={categoria}
      linhas={instrumentosDaCategoriaPorEmpresa({
        categoria,
        cargo,
        nomesDoCargo: nomesDoCargo(funcaoPeloNome(config.cargos), cargo),
        nomesDosPostos,
        instrumentos: instrumentos.data,
        empresas: empresas.data,
        data: hoje,
      })}
    />
  )

  // A failed read shows the error above the list without hiding it, so cargos remain visible.
  // Answering is locked without edit permission or during a write.
  return (
    <>
      {falha && <ErroComTentar mensagem={mensagemDeErro(falha, 'ler os cadastros')} />}
      <BarraFiltros
        busca={busca}
        aoBuscar={texto => filtrar({ busca: texto })}
        placeholder="Buscar cargo ou categoria…"
      />
      {!linhas.length && <MensagemVazia message="Nenhum cargo. Os cargos se cadastram em Cargos, Setores & Grupos." />}
      <div className="flex flex-col gap-3">
        {linhas.map(linha => (
          <article key={linha.chave} aria-label={linha.cargo} className="cartao flex flex-col gap-2">
            <Cargo
              linha={linha}
              contando={semFichas}
              travada={!podeEditar || gravando}
              aoResponder={chave => responder(linha.cargo, chave)}
            />
            {linha.categoria && comInstrumentos && seguidos(linha.cargo, NOMES_DAS_CATEGORIAS[linha.categoria])}
          </article>
        ))}
      </div>
    </>
  )
}
