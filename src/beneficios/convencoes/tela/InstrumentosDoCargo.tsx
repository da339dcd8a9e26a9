/*
 * Shows which agreements and conventions a job's category follows, each listed once with the
 * companies where it holds. The list is gathered from the company rows, and each item goes back to
 * those same rows to find its companies, its scope and whether it leaves this job out. Closing
 * sentences about several agreements come from the same rows.
 */
import type { Instrumento } from '@/convencoes/instrumentos'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { frasesDosVariosAcordos, type InstrumentosDaEmpresa } from '../instrumentosDaCategoria'

interface Props {
  categoria: string
  linhas: readonly InstrumentosDaEmpresa[]
  valeVariosAcordos: boolean
  valeAbrangencia: boolean
}

const SOBRE_A_ABRANGENCIA =
  'Um acordo coletivo pode valer só para parte da empresa (certas funções ou postos). Quem fica fora segue a convenção da categoria.'

/**
 * An instrument that covers the job gets no remark when the scope rule is on, and "ainda não vale"
 * when it is off. With fora true and ligada false, the text says it will not hold for this job
 * once the scope is switched on.
 */
function ressalvaDaAbrangencia(fora: boolean, ligada: boolean): string {
  if (!fora) return ligada ? '' : ' (ainda não vale)'
  return ` — não vale para esta função${ligada ? '' : ' quando a abrangência for ligada'}`
}

function Seguido({ instrumento, linhas, valeAbrangencia }: Props & { instrumento: Instrumento }) {
  const { id, nome, tipo, versoes } = instrumento
  const acordo = tipo === 'ACT'
  // includes compares by reference, so rows that share an instrument must hold the same object,
  // not equal copies.
  const onde = linhas.filter(({ acordos, convencoes }) => [...acordos, ...convencoes].includes(instrumento))
  const nomes = onde.map(({ empresaNome }) => empresaNome)
  // The first row exists because the instrument was taken from these very rows. Scope text and
  // exclusion are read from that row alone.
  const { abrangenciaDosAcordos, foraDaFuncao } = onde[0]!
  // One and the same version must be active and point to a benefit policy; an active version
  // without one does not count.
  const temVale = versoes?.some(({ situacao, clausulas }) => situacao === 'ativa' && clausulas?.beneficioPoliticaId)
  return (
    <li>
      {acordo ? 'Acordo' : 'Convenção'} <span className="font-medium text-slate-800">{nome}</span>{' '}
      <span title={nomes.join(', ')}>
        {acordo ? 'prevalece em ' : 'em '}
        {nomes.length > 1 ? `${nomes.length} empresas` : nomes[0]}
      </span>
      {abrangenciaDosAcordos[id] && (
        <p title={SOBRE_A_ABRANGENCIA} className="pl-3">
          {abrangenciaDosAcordos[id]}
          {ressalvaDaAbrangencia(foraDaFuncao.includes(id), valeAbrangencia)}
        </p>
      )}
      {acordo && !temVale && (
        <p className="pl-3">sem regra de vale no acordo: o vale segue a convenção do benefício da categoria</p>
      )}
    </li>
  )
}

export function InstrumentosDoCargo(props: Props) {
  const { categoria, linhas, valeVariosAcordos } = props
  // Agreements of all companies come before conventions, and the Set keeps that order while
  // dropping repeats: three companies under one convention give one item.
  const seguidos = new Set([...linhas.flatMap(l => l.acordos), ...linhas.flatMap(l => l.convencoes)])
  return (
    <div className="flex flex-col gap-1 text-xs text-slate-600">
      <p>Segue, na categoria {categoria}:</p>
      {seguidos.size ? (
        <ul className="flex flex-col gap-1 border-l-2 border-slate-200 pl-3">
          {[...seguidos].map(instrumento => (
            <Seguido key={instrumento.id} instrumento={instrumento} {...props} />
          ))}
        </ul>
      ) : (
        <p>
          Nenhum acordo ou convenção cadastrado para esta categoria.{' '}
          <LinkDeRota to="/app/sindicatos">Abrir Sindicatos e Convenções</LinkDeRota>
        </p>
      )}
      {frasesDosVariosAcordos(linhas, valeVariosAcordos).map(frase => (
        <p key={frase} className="text-amber-800">
          {frase}
        </p>
      ))}
    </div>
  )
}
