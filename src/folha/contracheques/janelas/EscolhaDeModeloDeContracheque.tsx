/*
 * Lets someone pick a payslip template, preview it on the first document and print the whole batch
 * with it. The catalogue sets the chosen id; Escolha resolves that id to a template and hands it
 * to the sample, the default button and printing. Templates that don't serve the monthly payslip
 * can be looked at with example data, but both footer buttons are disabled for them. Printing
 * works by position in the list, so that documents recalculated in the meantime are the ones that
 * reach the paper.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { Star } from 'lucide-react'
import { useState } from 'react'
import type { EstadoDaLeitura } from '@/data/leituras/estado'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { abrirPapel } from '@/data/papel/abrir'
import { BotaoDeImprimir } from '@/data/papel/BotaoDeImprimir'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { contrachequeDeExemplo } from '../contrachequeDeExemplo'
import type { DocumentoDePagamento } from '../documento'
import { situacaoDosValores } from '../holeritesDaPrevia'
import { formatoDaPrevia, PreviaDoContracheque } from '../PreviaDoContracheque'
import { MODELO_PADRAO, modeloDeContracheque } from '../papel/modelos'
import {
  acharModelo,
  type ModeloDaEmpresa,
  type ModeloEmUso,
  modelosPorGrupo,
  renderizarNoModelo,
  rotuloDoModelo,
} from '../papel/modelosDaEmpresa'
import { paraImprimir } from '../papel/renderizar'
import { useMesmosEnquantoValem } from './useMesmosEnquantoValem'

interface Props {
  aberto: boolean
  aoFechar: () => void
  docs: readonly DocumentoDePagamento[]
  /** A da conta de que saem: quem imprime enquanto ela se refaz espera pelos números novos. */
  leitura: EstadoDaLeitura
  /** O modelo de cada empresa, pelo id dela. */
  padroes: Readonly<Record<string, string | null>>
  daEmpresa: readonly ModeloDaEmpresa[]
  aoUsarComoPadrao: (empresaIds: string[], modelo: string) => Promise<void>
  podeMudarPadrao: boolean
}

/**
 * The assertion relies on every template in use naming a base that modeloDeContracheque knows; a
 * company template pointing at an unknown base would break the rendering here.
 */
const baseDe = ({ base }: ModeloEmUso) => modeloDeContracheque(base)!
/**
 * Decides real data or example data in the sample, and whether printing and setting the default
 * are enabled.
 */
const ehMensal = (modelo: ModeloEmUso) => baseDe(modelo).tipos.includes('mensal')

interface PropsDoCatalogo extends Pick<Props, 'padroes' | 'daEmpresa'> {
  escolhido: string
  aoEscolher: (id: string) => void
}

function Catalogo({ escolhido, padroes, daEmpresa, aoEscolher }: PropsDoCatalogo) {
  // Defaults of all the companies in one list: with two companies on different templates, both get
  // the star. A null default matches no id.
  const comEstrela = Object.values(padroes)
  return (
    <nav
      aria-label="Modelos"
      className="relative max-h-40 space-y-3 overflow-y-auto p-0.5 sm:h-0 sm:max-h-none sm:min-h-full"
    >
      {modelosPorGrupo(daEmpresa).map(({ grupo, modelos }) => (
        <section key={grupo}>
          <h4 className="mb-1 px-2 text-xs font-semibold text-slate-500">{grupo}</h4>
          {modelos.map(({ id, rotulo, formato }) => (
            <button
              key={id}
              type="button"
              aria-pressed={id === escolhido}
              onClick={() => aoEscolher(id)}
              className={juntarClasses(
                'block w-full rounded-md px-2 py-1.5 text-left text-sm',
                id === escolhido ? 'bg-marca-50 text-marca-800' : 'text-slate-800 hover:bg-slate-50',
              )}
            >
              <span className="flex items-center gap-1.5 font-medium">
                {rotulo}
                {comEstrela.includes(id) && (
                  <Star role="img" aria-label="padrão" size={13} className="shrink-0 fill-amber-400 text-amber-500" />
                )}
              </span>
              <span className="text-xs text-slate-600">{formato}</span>
            </button>
          ))}
        </section>
      ))}
    </nav>
  )
}

function Amostra({ modelo, docs }: { modelo: ModeloEmUso } & Pick<Props, 'docs'>) {
  // One document is enough for the sample, but the notice above it speaks for the whole batch,
  // which is why congelados is counted over all docs.
  const [primeiro] = docs
  const base = baseDe(modelo)
  const mensal = ehMensal(modelo)
  const congelados = docs.filter(({ origem }) => origem === 'congelado').length
  // With no documents this stays undefined, and the notice and preview are left out. A non-monthly
  // template gets an example of its first type, carrying the real company and month of the first
  // document.
  const doc =
    primeiro && (mensal ? primeiro : contrachequeDeExemplo(base.tipos[0]!, primeiro.empresa, primeiro.competencia))
  const deExemplo = `Prévia com dados de EXEMPLO. Este modelo é para ${base.documento ?? 'outro documento'}, não para o pagamento do mês.`
  return (
    <div className="min-w-0 space-y-2">
      <div>
        <h4 className="font-semibold text-slate-900">{rotuloDoModelo(modelo)}</h4>
        <p className="text-sm text-slate-600">{base.paraQue}</p>
      </div>
      {doc && (
        <>
          <Aviso gravidade={!mensal ? 'info' : congelados === docs.length ? 'certo' : 'atencao'}>
            {mensal ? situacaoDosValores(congelados, docs.length) : deExemplo}
          </Aviso>
          <PreviaDoContracheque
            titulo={`Prévia do modelo ${modelo.nome}`}
            html={renderizarNoModelo(modelo, [doc])}
            formato={formatoDaPrevia(base)}
            altura="50vh"
          />
        </>
      )}
    </div>
  )
}

function Escolha({ aoFechar, docs, leitura, padroes, daEmpresa, aoUsarComoPadrao, podeMudarPadrao }: Props) {
  const notify = useToast()
  // Null means nobody has clicked yet, so the selection keeps following the company's default
  // until the first choice.
  const [escolhido, setEscolhido] = useState<string | null>(null)
  const [salvando, setSalvando] = useState(false)
  const [primeiro] = docs
  // Order of choice: the clicked id, then the default of the first document's company, then
  // MODELO_PADRAO. An id that is not found also lands on MODELO_PADRAO, which is looked up without
  // the company's templates and so must exist outside them.
  const modelo = acharModelo(escolhido ?? padroes[primeiro?.empresa.id ?? ''], daEmpresa) ?? acharModelo(MODELO_PADRAO)!
  // The empty array makes flatMap drop companies without an id, and the Set removes repeats: ids
  // a, a and an empty one give just a. An empty result disables the default button.
  const empresaIds = [...new Set(docs.flatMap(({ empresa }) => empresa.id || []))]
  const varios = docs.length > 1

  function usarComoPadrao() {
    setSalvando(true)
    // The button is released on success and on failure alike. Telling the user the outcome is left
    // to aoUsarComoPadrao.
    aoUsarComoPadrao(empresaIds, modelo.id).finally(() => setSalvando(false))
  }

  // Keeps the same array while the printed content is unchanged, giving the print button and the
  // indexOf below a stable list to work from.
  const itens = useMesmosEnquantoValem(docs)
  // Takes a position and a count instead of the documents themselves, because the list may be
  // rebuilt while the reading is awaited. Position 20 with a count of 10 prints items 20 to 29 of
  // docs.
  const imprimirJaContados = useDepoisDeLer(leitura, (desde: number, quantos: number) => {
    const destes = docs.slice(desde, desde + quantos)
    const html = paraImprimir(renderizarNoModelo(modelo, destes))
    recusarSe(abrirPapel(html, varios ? `os ${destes.length} contracheques` : 'o contracheque'))
  })
  // Expects a contiguous stretch of itens holding the same objects: indexOf compares by identity,
  // and just the first index and the length go on.
  const imprimir = (destes: Props['docs']) =>
    imprimirJaContados(itens.indexOf(destes[0]!), destes.length).then(
      () => true,
      erro => {
        // The failure is shown here and turned into false, so the print button gets an answer
        // instead of a rejected promise.
        notify(mensagemDeErro(erro, 'imprimir'), 'error')
        return false
      },
    )

  const botoes = (
    <>
      {podeMudarPadrao && (
        <Botao
          variante="secundario"
          icone={<Star size={16} />}
          disabled={salvando || !ehMensal(modelo) || !empresaIds.length}
          onClick={usarComoPadrao}
        >
          Usar como padrão {empresaIds.length > 1 ? 'destas empresas' : 'da empresa'}
        </Botao>
      )}
      <BotaoDeImprimir
        itens={itens}
        rotulo={varios ? `Imprimir os ${docs.length}` : 'Imprimir'}
        disabled={!ehMensal(modelo) || !primeiro}
        aoImprimir={imprimir}
      />
    </>
  )
  // One document shows the person's name; several, or none, show the count.
  const deQuem = primeiro && !varios ? primeiro.pessoa.nome : `${docs.length} pessoas`
  return (
    <Janela open size="lg" aoFechar={aoFechar} title={`Modelos de contracheque — ${deQuem}`} footer={botoes}>
      <div className="grid gap-4 sm:grid-cols-[13rem_1fr]">
        <Catalogo escolhido={modelo.id} padroes={padroes} daEmpresa={daEmpresa} aoEscolher={setEscolhido} />
        <Amostra modelo={modelo} docs={docs} />
      </div>
    </Janela>
  )
}

/**
 * Escolha is mounted just while open, so closing discards the clicked template and the next
 * opening starts again from the default.
 */
export const EscolhaDeModeloDeContracheque = (props: Props) => (props.aberto ? <Escolha {...props} /> : null)
