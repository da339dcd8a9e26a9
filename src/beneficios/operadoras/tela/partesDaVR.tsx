/*
 * Builds the VR parts of the operator form: contracted products, delivery locations, cost centres
 * and a preview of the file. The editing parts read the company's own record from proprios and
 * hand mudar a patch holding just the field that changed, so they keep no state of their own. The
 * preview takes the effective data instead and changes nothing. Locations and cost centres follow
 * one pattern: a list of records is edited first, and the codes found there become the choices
 * offered for each post.
 */
import { FileCheck, ListChecks, MapPin, MapPinned, Network, Tags } from 'lucide-react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import {
  BotaoAdicionar,
  BotaoRemover,
  CartaoDeLinha,
  LinhaDeMarcar,
  NotaDoFormulario,
} from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { registrosDe } from '../../transporte/valeTransporte'
import type { CentroDeCusto, DadosDaOperadora, LocalDeEntrega } from '../tipos'
import { centrosDeCustoVR, locaisDeEntregaVR } from '../vr/locais'
import { previaDoArquivoVR } from '../vr/previaDoArquivo'
import { descricaoDoProduto, PRODUTOS_DA_VR, produtosContratados } from '../vr/produtos'
import type { EdicaoDosDados } from './edicao'
import { EscolhaDoCodigo, ListaPorPosto } from './ListaPorPosto'
import { Secao } from './Secao'
import { usePostosDaLista } from './usePostosDaLista'

/**
 * Lets the user tick the products the contract covers, with one box for each key of the VR product
 * table, in the table's order.
 */
export function ProdutosDoContrato({ proprios, mudar }: EdicaoDosDados) {
  const marcados = produtosContratados(proprios)
  function marcar(codigo: string, marcado: boolean) {
    // Both branches build a new array, so the list read from the record is not altered. A newly
    // ticked code goes to the end, whatever its place on screen.
    const novos = marcado ? [...marcados, codigo] : marcados.filter(outro => outro !== codigo)
    // Unticking the last product sends null rather than an empty list, because null is the stored
    // value for "do not check the product against the contract".
    mudar({ vrProdutosContratados: novos.length ? novos : null })
  }
  return (
    <Secao
      Icone={ListChecks}
      titulo="Produtos do contrato com a VR"
      frase="Use o que aparece no portal da VR da sua empresa: Alimentação/Refeição ou Auxílio Alimentação/Auxílio Refeição."
    >
      <div className="flex flex-wrap gap-x-6">
        {[...PRODUTOS_DA_VR.keys()].map(codigo => (
          <LinhaDeMarcar key={codigo} checked={marcados.includes(codigo)} aoMudar={marcado => marcar(codigo, marcado)}>
            {descricaoDoProduto(codigo)}
          </LinhaDeMarcar>
        ))}
      </div>
      <NotaDoFormulario>
        {marcados.length
          ? 'O pedido só sai com um destes produtos — produto fora do contrato é recusa certa no portal.'
          : 'Nenhum marcado: o sistema não confere o produto contra o contrato (como antes).'}
      </NotaDoFormulario>
    </Secao>
  )
}

/**
 * T is the record being edited. Its keys drive the labels, so the same list serves cost centres
 * and the larger delivery location.
 */
interface PropsDaLista<T> {
  nome: string
  /** O número do primeiro da lista. */
  primeiro: number
  /**
   * The order of the entries is the order of the fields on screen.
   */
  rotulos: Record<keyof T, string>
  itens: T[]
  /**
   * Receives the whole new list, not just the item that changed.
   */
  aoMudar: (itens: T[]) => void
}

/**
 * Shows one card per record and rebuilds the list on each edit with toSpliced, with or a spread,
 * which copy instead of mutating. The key is the index because records have no id and the code is
 * itself being typed: a key taken from the code would remount the input at each keystroke and lose
 * the focus. A new record starts with just an empty code, the one field marked as required.
 */
const ListaDeCadastros = <T extends CentroDeCusto>({ nome, primeiro, rotulos, itens, aoMudar }: PropsDaLista<T>) => (
  <>
    {itens.map((item, i) => (
      <CartaoDeLinha
        key={i}
        role="group"
        aria-label={`${i + primeiro}º ${nome}`}
        titulo={`${i + primeiro}º ${nome}`}
        acoes={<BotaoRemover onClick={() => aoMudar(itens.toSpliced(i, 1))} />}
      >
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          {Object.entries<string>(rotulos).map(([campo, rotulo]) => (
            <CampoForm key={campo} label={rotulo} required={campo === 'codigo'}>
              <CampoTexto
                value={String(item[campo as keyof T] ?? '')}
                aoMudar={texto => aoMudar(itens.with(i, { ...item, [campo]: texto }))}
              />
            </CampoForm>
          ))}
        </GradeDoFormulario>
      </CartaoDeLinha>
    ))}
    <BotaoAdicionar onClick={() => aoMudar([...itens, { codigo: '' } as T])}>Outro {nome}</BotaoAdicionar>
  </>
)

/**
 * Typing the record by keyof makes the compiler demand a label whenever the type gains a field.
 */
const DO_CENTRO: Record<keyof CentroDeCusto, string> = { codigo: 'Código', nome: 'Nome', interlocutor: 'Contato' }
/**
 * The spread puts the code, name and contact first, ahead of the address fields.
 */
const DO_LOCAL: Record<keyof LocalDeEntrega, string> = {
  ...DO_CENTRO,
  cep: 'CEP',
  tipoLogradouro: 'Tipo de logradouro',
  logradouro: 'Logradouro',
  numero: 'Número',
  complemento: 'Complemento',
  bairro: 'Bairro',
  cidade: 'Cidade',
  uf: 'UF',
}

/**
 * Drops empty codes, such as those of a record just added, and repeats: A, empty, A, B gives A, B.
 * The comparison is exact, so a difference in case counts as another code.
 */
const codigosDe = (lista: readonly { codigo: string }[]) => [...new Set(lista.flatMap(({ codigo }) => codigo || []))]

/**
 * Reads out the default location, which is edited in another tab. A code made of spaces alone
 * counts as not filled in.
 */
export const LocalPadrao = ({ proprios }: EdicaoDosDados) => (
  <NotaDoFormulario>
    Local padrão · código {proprios.vrLocalEntrega?.trim() || 'a preencher (aba Essencial)'} · quem não tem outro local
    vai para ele
  </NotaDoFormulario>
)

/**
 * Numbering starts at 2 because the default location counts as the first, so the item at index 0
 * reads "2º local de entrega". The codes offered per post come from locaisDeEntregaVR, not
 * straight from the list edited above.
 */
export const OutrosLocais = ({ proprios, mudar }: EdicaoDosDados) => (
  <>
    <Secao
      Icone={MapPin}
      titulo="Outros locais de entrega"
      frase="Sem nome, vai só o código: o local tem de existir no portal da VR."
    >
      <ListaDeCadastros
        nome="local de entrega"
        primeiro={2}
        rotulos={DO_LOCAL}
        itens={registrosDe(proprios.vrLocais)}
        aoMudar={vrLocais => mudar({ vrLocais })}
      />
    </Secao>
    <Secao Icone={MapPinned} titulo="Local de cada posto" frase="Para onde vai o cartão de quem trabalha nele.">
      <ListaPorPosto
        tipo="local"
        semCodigo="Local padrão"
        codigos={codigosDe(locaisDeEntregaVR(proprios))}
        mapa={proprios.vrLocalPorPosto}
        aoMudar={vrLocalPorPosto => mudar({ vrLocalPorPosto })}
      />
    </Secao>
  </>
)

/**
 * The same codes feed both the default centre and the choice for each post, so the two selectors
 * offer the same options.
 */
export function CentrosDeCusto({ proprios, mudar }: EdicaoDosDados) {
  const codigos = codigosDe(centrosDeCustoVR(proprios))
  return (
    <>
      <Secao Icone={Tags} titulo="Centros de custo" frase="Separam a fatura da VR. São opcionais.">
        <ListaDeCadastros
          nome="centro de custo"
          primeiro={1}
          rotulos={DO_CENTRO}
          itens={registrosDe(proprios.vrCentrosCusto)}
          aoMudar={vrCentrosCusto => mudar({ vrCentrosCusto })}
        />
        <div className="flex flex-wrap items-center gap-x-4 gap-y-1 text-sm font-medium text-slate-700">
          <span aria-hidden>Centro de custo padrão</span>
          <EscolhaDoCodigo
            rotulo="Centro de custo padrão"
            semCodigo="Nenhum"
            codigos={codigos}
            valor={proprios.vrCentroPadrao}
            aoMudar={vrCentroPadrao => mudar({ vrCentroPadrao })}
          />
        </div>
      </Secao>
      <Secao Icone={Network} titulo="Centro de custo de cada posto" frase="Quem não tem um fica no padrão.">
        <ListaPorPosto
          tipo="centro de custo"
          semCodigo="Centro padrão"
          codigos={codigos}
          mapa={proprios.vrCentroPorPosto}
          aoMudar={vrCentroPorPosto => mudar({ vrCentroPorPosto })}
        />
      </Secao>
    </>
  )
}

/**
 * Joins the parts that apply and drops the false or undefined ones. A default centre that goes in
 * the file has no extra text, so its line ends at the count of posts; one that stays out ends with
 * "não vai no arquivo".
 */
const linhaDaPrevia = (
  nome: string,
  { padrao, postos, vai }: { padrao: boolean; postos: number; vai: boolean },
  mais?: string,
): string =>
  [nome, padrao && 'padrão', quantidadeComNome(postos, 'posto', 'postos'), vai ? mais : 'não vai no arquivo']
    .filter(Boolean)
    .join(' · ')

export function PreviaDoArquivo({ efetivos }: { efetivos: DadosDaOperadora }) {
  const previa = previaDoArquivoVR(efetivos, usePostosDaLista())
  const { locais, cnpj, emails, centros } = previa.registros
  // Each row is a label and its lines of text. An empty list means the row has nothing to say, as
  // with a missing VA product, and the filter below removes it.
  const linhas: [string, string[]][] = [
    ['Produto do VR', [descricaoDoProduto(previa.produtoVR)]],
    ['Produto do VA', previa.produtoVA ? [descricaoDoProduto(previa.produtoVA)] : []],
    ['Crédito', [`dia ${previa.diaDoCredito}`]],
    ['Nome no cartão', [previa.nomeNoCartao === 'abreviado' ? 'abreviado' : 'em branco']],
    [
      'Locais',
      previa.locais.map(local =>
        linhaDaPrevia(local.codigo || 'sem código', local, local.temCadastro ? 'com o endereço' : 'só o código'),
      ),
    ],
    ['Centros de custo', previa.centros.map(centro => linhaDaPrevia(`${centro.codigo} ${centro.nome}`, centro))],
    [
      'Registros de cadastro',
      [`${locais} de local · ${cnpj} de CNPJ · ${emails} de e-mails · ${centros} de centro de custo`],
    ],
  ]
  return (
    <Secao Icone={FileCheck} titulo="O que vai no arquivo" frase="Além das pessoas e dos valores de cada pedido.">
      <dl className="flex flex-col gap-1.5 text-sm">
        {linhas
          .filter(([, textos]) => textos.length)
          .map(([nome, textos]) => (
            <div key={nome} className="sm:flex">
              <dt className="w-44 shrink-0 text-slate-600">{nome}</dt>
              <dd className="min-w-0 whitespace-pre-line text-slate-900">{textos.join('\n')}</dd>
            </div>
          ))}
      </dl>
    </Secao>
  )
}
