import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import type { Trabalhos } from '@nuvem/servidor/trabalhos/trabalhos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { DocumentoDeExemplo } from '@/data/demonstracao/partes'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { gerarPorSala } from '@/plataforma/servidor/demonstracao/gerar'
import { semearDemonstracao } from '@/plataforma/servidor/demonstracao/semear'
import { COLECOES } from '@/sessao/permissoes/colecoes'
import type { Vida } from '../paraTestes'
import type { Registro, Registros } from './verdade'

/** De quem tudo o resto é. */
const INTEIRAS = new Set(['config', 'empresas', 'clientes', 'postos', 'contratos', 'eventos_locais'])

/** As que se geram depressa; inteira, a vida tem as de todas as salas. */
const SALAS_DE_UMA_VIDA_CURTA = [
  ...['escalas/agenda', 'escalas/extras', 'escalas/postos', 'escalas/trocar', 'ponto/aparelhos'],
  ...['faturamento/cobrar', 'faturamento/medir', 'financeiro/remessa', 'financeiro/reembolsar', 'vendas/comissoes'],
  ...['eventos/faturas', 'eventos/porta', 'rondas', 'campo/chamados', 'campo/checklists', 'frota', 'almoxarifado/bens'],
]

const chave = ({ colecao, id }: Pick<DocumentoDeExemplo, 'colecao' | 'id'>) => `${colecao}/${id}`

const emGrupos = <T>(pares: Iterable<readonly [string, T]>): Map<string, T[]> => {
  const grupos = new Map<string, T[]>()
  for (const [qual, um] of pares) {
    const grupo = grupos.get(qual)
    if (grupo) grupo.push(um)
    else grupos.set(qual, [um])
  }
  return grupos
}

/** Os ids que um registro cita: "postoId", "pessoasIds". */
const citados = ({ dados }: DocumentoDeExemplo): string[] =>
  Object.entries(dados).flatMap(([campo, valor]) =>
    /Ids?$/.test(campo) ? [valor].flat().filter((id): id is string => typeof id === 'string') : [],
  )

/** Uns quantos de cada coleção, com o que eles citam e com as linhas deles. */
function escolher(todos: readonly DocumentoDeExemplo[], sorte: Sorteio, quantos: number): DocumentoDeExemplo[] {
  const porChave = emGrupos(todos.map(um => [chave(um), um]))
  const porId = emGrupos([...porChave.values()].map(([um]) => [um!.id, um!]))
  const porColecao = emGrupos([...porChave.values()].map(([um]) => [um!.colecao, um!]))
  const linhas = emGrupos(
    todos.flatMap(um =>
      citados(um).flatMap(id =>
        (porId.get(id) ?? [])
          .filter(
            dono => um.colecao.startsWith(`${dono.colecao}_`) && /_(linhas|blocos|contas|lotes)$/.test(um.colecao),
          )
          .map(dono => [chave(dono), um] as const),
      ),
    ),
  )
  const escolhidos = new Set<string>()
  const juntar = (um: DocumentoDeExemplo): void => {
    if (escolhidos.has(chave(um))) return
    escolhidos.add(chave(um))
    for (const linha of linhas.get(chave(um)) ?? []) juntar(linha)
    for (const parte of porChave.get(chave(um))!)
      for (const id of citados(parte)) for (const outro of porId.get(id) ?? []) juntar(outro)
  }
  for (const [colecao, dela] of porColecao) {
    const passo = INTEIRAS.has(colecao) ? 1 : Math.max(1, dela.length / quantos)
    for (let i = sorte.inteiro(0, Math.ceil(passo) - 1); i < dela.length; i += passo) juntar(dela[Math.floor(i)]!)
  }
  return todos.filter(um => escolhidos.has(chave(um)))
}

async function gerarTudo(dia: Dia, inteira: boolean): Promise<readonly DocumentoDeExemplo[]> {
  const todos: DocumentoDeExemplo[] = []
  const salas = inteira ? undefined : SALAS_DE_UMA_VIDA_CURTA
  for await (const { documentos, erro } of gerarPorSala(dia, AMBIENTE_DE_TESTE, salas)) {
    if (erro) throw erro
    todos.push(...documentos)
  }
  return todos
}

/** As vidas de uma corrida escolhem todas da mesma empresa. */
let deTodas: ReturnType<typeof gerarTudo> | undefined

/** Uma parte da empresa de exemplo, e os registros dela como estão a cada momento. */
export async function povoar({ casa, sorte, inteira }: Vida, dia: Dia): Promise<Registros> {
  deTodas ??= gerarTudo(dia, inteira)
  const todos = await deTodas
  const documentos = escolher(todos, sorte, inteira ? 25 : 8)
  const trabalhos = {
    fazer: (_nome: string, _entrada: unknown, { aoReceber }: { aoReceber: (parte: object) => Promise<void> }) =>
      aoReceber({ modulo: 'tudo', documentos }),
  } as unknown as Trabalhos
  const { modulos } = await semearDemonstracao({ ...casa.servidor, trabalhos }, AMBIENTE_DE_TESTE, dia)
  if (modulos[0]?.erro) throw new Error(modulos[0].erro)

  const registros = new Map<string, Map<string, Registro>>()
  for (const colecao of Object.keys(COLECOES))
    registros.set(colecao, new Map((await casa.ler<Registro>(colecao)).map(um => [um.id, um])))
  casa.servidor.armazem.ouvir(({ ambiente, mudancas }) => {
    if (ambiente !== AMBIENTE_DE_TESTE) return
    for (const { colecao, id, depois } of mudancas)
      if (depois) registros.get(colecao)?.set(id, { ...depois, id })
      else registros.get(colecao)?.delete(id)
  })
  return registros
}

const MUDAM_DE_DONO = [
  ['postos', 'clienteId', 'clientes'],
  ['funcionarios', 'empresaId', 'empresas'],
  ['veiculos', 'empresaId', 'empresas'],
] as const

/** Alguém do escritório passa um posto a outro cliente, às vezes semanas depois; ou uma pessoa, ou um carro, a outra empresa. */
export function quemPassaAOutro({ casa, sorte }: Vida, registros: Registros, hoje: Dia) {
  // Por onde alguém andou fica com a empresa de então, e dura poucos dias.
  const naRua = new Set(
    ['equipe_rastro', 'equipe_localizacoes'].flatMap(colecao =>
      [...(registros.get(colecao)?.values() ?? [])].map(({ funcionarioId }) => funcionarioId),
    ),
  )
  const umDe = (colecao: string) => sorte.um([...registros.get(colecao)!.keys()].filter(id => !naRua.has(id)))
  return async () => {
    const [colecao, campo, donos] = sorte.um(MUDAM_DE_DONO)
    const valeDesde = colecao === 'postos' && sorte.chance(0.6) ? somarDias(hoje, -sorte.inteiro(1, 40)) : undefined
    await casa.gravar(`${colecao}/${umDe(colecao)}`, { [campo]: umDe(donos), ...(valeDesde && { valeDesde }) })
  }
}
