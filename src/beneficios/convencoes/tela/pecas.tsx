/*
 * Small display pieces shared by the screens of this folder: the seal that tells where a value
 * came from, a list of warnings, and the boxes that mark which companies signed an agreement. They
 * keep no state of their own; the company boxes read the collection and report each change to the
 * parent.
 */
import type { Empresa } from '@/cadastro/tipos'
import { diaEMes } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses, primeiroNome } from '@/data/texto/basico'
import { formatarCnpj } from '@/data/texto/documento'
import { corDoPonto, corDoTexto, Selo } from '@/data/ui/avisos/Selo'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { ProcedenciaDoCampo } from '../../tipos'
import { origemDoCampo } from '../procedencia'

export function SeloDaOrigem({ procedencia }: { procedencia: ProcedenciaDoCampo }) {
  const { origem, porNome, em } = procedencia
  // Values with this origin carry no seal, so the seal marks just those that came from elsewhere.
  if (origem === 'semente') return null
  // Any origin other than PDF or table falls to the last case, which shows who and when, with
  // "digitado" in place of a missing name.
  const [tom, rotulo] =
    origem === 'pdf'
      ? (['atencao', 'PDF'] as const)
      : origem === 'tabela'
        ? (['info', 'tabela'] as const)
        : (['neutro', `${primeiroNome(porNome) || 'digitado'} ${diaEMes(em)}`] as const)
  // Given twice below, as the hover title and as hidden text for screen readers, because the
  // visible label is only a short form.
  const texto = origemDoCampo(procedencia)
  return (
    <span className="relative">
      <Selo semPonto tom={tom} title={texto}>
        {rotulo}
      </Selo>
      <span className="sr-only">(origem: {texto})</span>
    </span>
  )
}

interface PropsDaLista {
  titulo?: string
  itens: readonly string[] | undefined
  tom: 'grave' | 'atencao' | 'neutro'
}

export function ListaDeAvisos({ titulo, itens, tom }: PropsDaLista) {
  // Callers can pass an empty or missing list without testing it first: nothing is drawn, not even
  // the title.
  if (!itens?.length) return null
  return (
    <div className={juntarClasses('flex flex-col gap-1 text-sm', corDoTexto[tom])}>
      {titulo && (
        <p className="flex items-center gap-2 font-medium">
          <span aria-hidden className={juntarClasses('size-2 shrink-0 rounded-full', corDoPonto[tom])} />
          {titulo}
        </p>
      )}
      <ul className="flex flex-col gap-1 break-words">
        {itens.map((item, i) => (
          <li key={i}>· {item}</li>
        ))}
      </ul>
    </div>
  )
}

/**
 * The names follow the order of the companies list, not of the ids, and prefer the trade name. An
 * id with no matching company is skipped.
 */
export const nomesDasEmpresas = (ids: readonly string[] = [], empresas: readonly Empresa[]): string =>
  empresas.flatMap(({ id, nome, nomeFantasia }) => (ids.includes(id) ? nomeFantasia || nome : [])).join(', ')

interface PropsDasEmpresas {
  marcadas: readonly string[]
  aoMudar: (ids: string[]) => void
}

export function EmpresasDoAcordo({ marcadas, aoMudar }: PropsDasEmpresas) {
  const { data: empresas, carregando, erro } = useCollection('empresas')
  if (erro) return <NotaDoFormulario tom="erro">{mensagemDeErro(erro, 'ler as empresas')}</NotaDoFormulario>
  // Waits for the loading to end; otherwise the "none registered" notice would flash before the
  // data arrives.
  if (!empresas.length && !carregando)
    return <NotaDoFormulario tom="atencao">Nenhuma empresa cadastrada — Administração → Empresas.</NotaDoFormulario>
  // Marking appends the id and unmarking filters it out, in both cases as a new array, so marcadas
  // follows the order of the ticks.
  return (
    <fieldset aria-label="Empresas que assinaram" className="min-w-0 rounded-lg border border-slate-200 px-3">
      {empresas.map(({ id, nome, cnpj }) => (
        <LinhaDeMarcar
          key={id}
          detalhe={formatarCnpj(cnpj)}
          checked={marcadas.includes(id)}
          aoMudar={marcou => aoMudar(marcou ? [...marcadas, id] : marcadas.filter(outra => outra !== id))}
        >
          {nome}
        </LinhaDeMarcar>
      ))}
    </fieldset>
  )
}
