import type { PassadoContado } from '../../comum/acesso'
import { ANTERIORES, passadoDe, porFim } from '../../comum/anteriores'
import { caminhoDaColecao, colecaoDoDocumento, lugarDaColecao } from '../../comum/caminhos'
import { CAMPO_ID, type Filtro, iguais } from '../../comum/consulta'
import { type DadosCrus, decodificar } from '../../comum/valores'
import type { Banco } from '../banco'
import { fazerPelaNota } from './fazerPelaNota'
import { comOutraGravacao, conferirSo, umPorUm } from './outraGravacao'
import { Andamento, porPartes } from './porPartes'
import type { Armazem, Mudanca, MudancasDoAmbiente, Perguntas } from './porta'

export interface Copia {
  de: string
  para: string
  campos: readonly string[]
  /** Os campos de que a cópia também sabe o que já valeram. */
  lembra?: readonly string[]
  passado?: PassadoContado
  /** Os campos que a cópia herda de um dono. */
  herda?: readonly string[]
}

export const soOsCampos = (dados: object, campos: readonly string[]): DadosCrus =>
  Object.fromEntries(Object.entries(dados).filter(([campo]) => campos.includes(campo)))

/** Do registro, só estes campos, e do passado dele só o que diz respeito aos que se lembram. */
export function copiado(
  dados: DadosCrus,
  { campos, lembra, passado }: Pick<Copia, 'campos' | 'lembra' | 'passado'>,
): DadosCrus {
  const copia = soOsCampos(dados, campos)
  const lembrado = passadoDe(dados).filter(({ campo }) => lembra?.includes(campo))
  const contado = passado?.(dados) ?? []
  const anteriores = contado.length ? [...lembrado, ...contado].sort(porFim) : lembrado
  return anteriores.length ? { ...copia, [ANTERIORES]: anteriores } : copia
}

/** As mudanças, e as das cópias: cada uma fica como o seu original vai ser guardado. */
function* copiar({ ambiente, mudancas }: MudancasDoAmbiente, copia: Copia): Perguntas<Mudanca[]> {
  const copias = new Map<string, DadosCrus | null>()
  for (const { colecao, id, antes, depois } of mudancas) {
    if (colecao !== copia.de) continue
    const [era, fica] = [antes, depois].map(dados => dados && copiado(dados, copia))
    if (!iguais(era, fica)) copias.set(id, fica!)
  }
  if (!copias.size) return mudancas
  const colecao = caminhoDaColecao(ambiente, copia.para)
  const lidas = yield { colecao, filtros: [[CAMPO_ID, 'in', [...copias.keys()]]], ordem: [] }
  const atuais = new Map<string, DadosCrus>(lidas.map(({ id, texto }) => [id, JSON.parse(texto)]))
  return [
    ...mudancas.filter(({ colecao, id }) => colecao !== copia.para || !copias.has(id)),
    ...[...copias].map(([id, depois]) => ({ colecao: copia.para, id, antes: atuais.get(id) ?? null, depois })),
  ]
}

/**
 * O mesmo armazém, em que as cópias declaradas mudam no mesmo commit que os originais: não há instante em que uma
 * ficha exista sem a sua linha no quadro, nem rotina que possa ficar para trás.
 */
export function comCopias(armazem: Armazem, copias: readonly Copia[]): Armazem {
  const originais = new Set(copias.map(({ de }) => de))
  return comOutraGravacao(armazem, (gravacao, opcoes) => {
    const copia = gravacao.escritas.some(({ caminho }) =>
      originais.has(lugarDaColecao(colecaoDoDocumento(caminho)).colecao),
    )
    if (!copia) return armazem.gravar(gravacao, opcoes)
    function* completar(commits: MudancasDoAmbiente[]): Perguntas<MudancasDoAmbiente[]> {
      return yield* umPorUm(opcoes?.completar ? yield* opcoes.completar(commits) : commits, copias, copiar)
    }
    // Quem grava a ficha não precisa de poder gravar o quadro; quem pede para gravar o quadro, sim.
    return armazem.gravar(gravacao, { ...opcoes, completar, conferir: conferirSo(gravacao, opcoes) })
  })
}

async function refazerNoAmbiente(banco: Banco, ambiente: string, copia: Copia, andamento: Andamento): Promise<void> {
  const colecao = caminhoDaColecao(ambiente, copia.para)
  const existem = new Set<string>()
  for await (const originais of porPartes(banco, caminhoDaColecao(ambiente, copia.de), andamento)) {
    const filtros: Filtro[] = [[CAMPO_ID, 'in', originais.map(({ id }) => id)]]
    const atuais = new Map<string, DadosCrus>()
    for await (const docs of banco.porAbrir(colecao, { filtros }))
      for (const { id, texto } of docs) atuais.set(id, JSON.parse(texto))
    const lote = banco.lote()
    for (const { id, texto } of originais) {
      existem.add(id)
      const atual = atuais.get(id)
      const certa = copiado(JSON.parse(texto), copia)
      // O que ela herda não vem do original.
      if (!atual || !iguais(atual, { ...certa, ...soOsCampos(atual, copia.herda ?? []) }))
        lote.gravar(`${colecao}/${id}`, decodificar<object>(certa))
    }
    await banco.escrever(lote)
  }
  // O original pode ter sido apagado enquanto ninguém mantinha a cópia.
  if ((await banco.contar(colecao)) === existem.size) return
  for await (const copiados of porPartes(banco, colecao, andamento)) {
    const lote = banco.lote()
    for (const { id } of copiados) if (!existem.has(id)) lote.apagar(`${colecao}/${id}`)
    await banco.escrever(lote)
  }
}

/** Uma cópia nova, ou que ganhou campos, é feita de novo antes de o servidor atender alguém. */
export async function refazerCopias(
  banco: Banco,
  copias: readonly Copia[],
  andamento = new Andamento(),
): Promise<void> {
  for (const copia of copias) {
    const { para, campos, lembra = [] } = copia
    await fazerPelaNota(banco, `copias/${para}`, { campos, lembra }, async () => {
      for (const { id } of await banco.buscar('orgs')) await refazerNoAmbiente(banco, id, copia, andamento)
    })
  }
}
