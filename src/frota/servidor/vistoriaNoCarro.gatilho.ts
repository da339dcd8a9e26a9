import { isDeepStrictEqual } from 'node:util'
import type { PartesDe } from '@nuvem/comum/colecoes'
import { iguais } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { paraMs } from '@/data/calendario/fuso'
import { chegouTarde } from '@/data/offline/horaDoAparelho'
import { paradasEm, resumoNoCarro } from '../consertar/manutencao'
import { lerCnhDoCondutor } from '../regras/cnh'
import { comAsVistorias, conferirEntrada, usaALiberacao } from '../regras/entradaDaVistoria'
import {
  comOQueSeRepetiu,
  estadoDepoisDe,
  estadoSemARecusada,
  lerEstadoConhecido,
  primeiraRecusada,
  sabidoAntesDaTardia,
  sabidoAntesDe,
} from '../regras/estadoConhecido'
import { parearRetiradasEDevolucoes } from '../regras/frota'
import { lerVistoria } from '../regras/vistoria'
import type { CnhDoCondutor, EstadoConhecidoDoVeiculo, Veiculo, Vistoria } from '../tipos'
import {
  consertosDoCarro,
  lerVeiculoGuardado,
  outrasDoCarro,
  trocasVizinhas,
  vistoriasAntesDe,
  vistoriasDepoisDe,
} from './carroNaTransacao'

type Mudancas = Map<string, PartesDe<'vistorias'>>
type Vizinhas = Awaited<ReturnType<typeof trocasVizinhas>>

const somar = (mudancas: Mudancas, id: string, campos: PartesDe<'vistorias'>) =>
  mudancas.set(id, { ...mudancas.get(id), ...campos })

/** Os pares, e quem lê cada metade: o motorista dela e o da outra. */
function parear(vistoria: Vistoria, { antes, depois }: Vizinhas, mudancas: Mudancas): void {
  const janela = [...antes, vistoria, ...depois]
  const pares = parearRetiradasEDevolucoes(janela, { janelaCortada: antes.length > 1 }).mudancas
  for (const troca of [antes.at(-1), vistoria, depois[0]]) {
    if (!troca) continue
    const { retiradaId, devolucaoId } = { ...troca, ...pares[troca.id] }
    const outra = janela.find(({ id }) => id === (retiradaId ?? devolucaoId))
    const participantes = [...new Set([troca.motoristaUid, outra?.motoristaUid ?? ''])].filter(Boolean)
    const mudaram = !iguais(participantes, troca.participantes)
    if (pares[troca.id] || mudaram) somar(mudancas, troca.id, { ...pares[troca.id], ...(mudaram && { participantes }) })
  }
}

interface Chegada {
  t: Transacao
  ambiente: string
  vistoria: Vistoria
  veiculo: Veiculo
  vizinhas: Vizinhas
  em: Date
}

/** O que estava errado quando a vistoria aconteceu, e não o que o cadastro diz agora. */
async function conferirComoEra(
  { t, ambiente, vistoria, veiculo, vizinhas }: Chegada,
  anteriores: readonly Vistoria[],
  cnh: CnhDoCondutor | null,
): Promise<string[]> {
  const manutencoes = await t.buscar(`orgs/${ambiente}/frota_manutencoes`, {
    filtros: [['veiculoId', '==', veiculo.id]],
  })
  const depoisDela = (quando: string | undefined) => (paraMs(quando) ?? 0) > (paraMs(vistoria.em) ?? 0)
  const { kmAtualEm, ultimaVistoria } = veiculo
  const como = comAsVistorias<Veiculo>(
    {
      ...veiculo,
      situacao: 'ativo',
      manutencao: resumoNoCarro(paradasEm(manutencoes, vistoria.em), []),
      ...(depoisDela(kmAtualEm) && { kmAtual: 0, kmAtualEm: '' }),
      ultimaVistoria: depoisDela(ultimaVistoria?.em) ? null : ultimaVistoria,
    },
    [...vizinhas.antes, ...anteriores],
  )
  const jaLiberada = !depoisDela(cnh?.liberacao?.em)
  const { impedimentos, paraVer } = conferirEntrada(
    vistoria,
    como,
    cnh && { ...cnh, liberacao: jaLiberada ? cnh.liberacao : null },
  )
  return [...impedimentos, ...paraVer]
}

/** A CNH é da conta de cada um, também de quem disse o nome no telefone do posto. */
async function carteiraDe(
  t: Transacao,
  ambiente: string,
  { motoristaUid, funcionarioId }: Vistoria,
): Promise<CnhDoCondutor | null> {
  const raiz = `orgs/${ambiente}`
  const [conta] = funcionarioId
    ? await t.buscar(`${raiz}/usuarios`, { filtros: [['funcionarioId', '==', funcionarioId]], limite: 1 })
    : []
  const uid = funcionarioId === undefined ? motoristaUid : conta?.id
  const guardada = uid && (await t.ler(`${raiz}/frota_condutores/${uid}`))
  return guardada ? lerCnhDoCondutor(guardada, uid) : null
}

/** Uma vez só, na primeira vez em que o servidor a vê: com o que se compara e o que alguém tem de conferir. */
async function receber(chegada: Chegada) {
  const { t, ambiente, vistoria, veiculo, em } = chegada
  const caminho = `orgs/${ambiente}/frota_estados/${veiculo.id}` as const
  const [guardado, cnh] = await Promise.all([
    t.ler<EstadoConhecidoDoVeiculo>(caminho),
    carteiraDe(t, ambiente, vistoria),
  ])
  const estado = guardado && lerEstadoConhecido(guardado, veiculo.id)
  const consertos = await consertosDoCarro(t, ambiente, veiculo.id)
  if (vistoria.status !== 'Reprovada') {
    const novo = { veiculoId: veiculo.id, ...estadoDepoisDe(vistoria, estado, consertos) }
    if (guardado) t.atualizar(caminho, novo)
    else t.criar(caminho, novo)
  }
  const emOrdem = !estado || estado.anterior.em <= vistoria.em
  const tarde = chegouTarde(vistoria.em, +em)
  // Também depois de um conserto mais novo: o amassado que ela viu já lá estava, e não é de quem a fez.
  const jaMudou = !emOrdem || Object.values(estado?.conferidasEm ?? {}).some(conferida => conferida > vistoria.em)
  const anteriores = jaMudou || tarde ? await vistoriasAntesDe(t, ambiente, vistoria) : []
  const sabido =
    estado && jaMudou ? sabidoAntesDaTardia(vistoria, anteriores, estado, consertos) : (estado?.anterior ?? null)
  return {
    comparadaCom: comOQueSeRepetiu(sabido, vistoria, consertos),
    kmAntes: emOrdem ? veiculo.kmAtual : null,
    paraConferir: tarde
      ? await conferirComoEra(chegada, anteriores, cnh)
      : conferirEntrada(vistoria, veiculo, cnh).paraVer,
  }
}

/** A leitura e a mensal recusadas deixam de valer, e voltam as de antes. */
function semARecusada(veiculo: Veiculo, vistoria: Vistoria, outras: readonly Vistoria[]): Veiculo {
  const ultimaMensal = veiculo.ultimaMensal?.id === vistoria.id ? null : veiculo.ultimaMensal
  const [correcao] = veiculo.historicoKm
  // O km que alguém corrigiu já não é o da recusada; o de outra, que chegou depois da correção, ainda é.
  const corrigido = vistoria.correcoesKm.length > 0
  const deuOKm = !corrigido && paraMs(vistoria.em) === paraMs(veiculo.kmAtualEm)
  if (!deuOKm) return { ...veiculo, ultimaMensal: comAsVistorias({ ...veiculo, ultimaMensal }, outras).ultimaMensal }
  const { comparadaCom, kmAntes } = primeiraRecusada(vistoria, outras)
  const kmAtual = comparadaCom?.km ?? kmAntes ?? correcao?.para ?? veiculo.kmAtual
  return comAsVistorias({ ...veiculo, ultimaMensal, kmAtual, kmAtualEm: '' }, outras)
}

/** O que a recusada disse do carro deixa de se saber, e volta o que se sabia antes dela. */
async function esquecer({ t, ambiente, vistoria }: Chegada, outras: readonly Vistoria[], km: number | null) {
  const caminho = `orgs/${ambiente}/frota_estados/${vistoria.veiculoId}` as const
  const estado = lerEstadoConhecido(await t.ler(caminho), vistoria.veiculoId)
  if (!estado) return
  const ficou = estadoSemARecusada(estado, vistoria, outras, await consertosDoCarro(t, ambiente, vistoria.veiculoId))
  if (!ficou) t.apagar(caminho)
  else t.atualizar(caminho, { ...ficou, anterior: { ...ficou.anterior, km: km ?? ficou.anterior.km } })
}

/**
 * As seguintes que ninguém decidiu ainda, e já cá estavam, passam a comparar-se com o carro como esta o deixou. Recusada, com
 * o que se sabia `antes` dela: o amassado que um viu não é de quem o levou a seguir.
 */
async function compararAsSeguintes(
  { t, ambiente, vistoria }: Chegada,
  antes: Pick<Vistoria, 'comparadaCom' | 'kmAntes'>,
  deAntes: readonly Vistoria[],
  mudancas: Mudancas,
): Promise<void> {
  const seguintes = await vistoriasDepoisDe(t, ambiente, vistoria)
  if (!seguintes.length) return
  const consertos = await consertosDoCarro(t, ambiente, vistoria.veiculoId)
  for (const outra of seguintes) {
    const guardada = outra.status === 'Pendente' && (await t.ler(`orgs/${ambiente}/vistorias/${outra.id}`))
    // A que ainda não se recebeu compara-se sozinha, quando chegar a vez dela.
    if (!guardada || !('comparadaCom' in guardada)) continue
    const sabido = sabidoAntesDe(outra, [...deAntes, vistoria, ...seguintes], antes.comparadaCom, consertos)
    const comparadaCom = comOQueSeRepetiu(sabido?.anterior ?? null, outra, consertos)
    if (isDeepStrictEqual(comparadaCom, outra.comparadaCom)) continue
    const kmAntes = comparadaCom ? outra.kmAntes : (antes.kmAntes ?? outra.kmAntes)
    somar(mudancas, outra.id, { comparadaCom, kmAntes })
  }
}

const DE_UM_CARRO_APAGADO = { comparadaCom: null, kmAntes: null, paraConferir: ['Este carro foi apagado.'] }

const RESUMOS = ['kmAtual', 'kmAtualEm', 'ultimaVistoria', 'ultimaMensal', 'liberacaoKm'] as const

export default gatilho<Vistoria>({
  colecao: 'vistorias',
  quando: ({ antes, depois }) => !!depois?.veiculoId && antes?.status !== depois.status,
  executar: ({ ambiente, id, em }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const guardada = await t.ler(`${raiz}/vistorias/${id}`)
      if (!guardada) return
      const vistoria = lerVistoria(guardada, id)
      const veiculo = await lerVeiculoGuardado(t, ambiente, vistoria.veiculoId)
      const vizinhas = await trocasVizinhas(t, ambiente, vistoria)
      const chegada = veiculo && { t, ambiente, vistoria, veiculo, vizinhas, em }
      const mudancas: Mudancas = new Map()
      const chegou = !('comparadaCom' in guardada)
      const recebida = chegou && (chegada ? await receber(chegada) : DE_UM_CARRO_APAGADO)
      if (recebida) somar(mudancas, id, recebida)
      if (vistoria.tipo !== 'Mensal') parear(vistoria, vizinhas, mudancas)
      const recusada = vistoria.status === 'Reprovada'
      const { outras, seguidas } = recusada ? await outrasDoCarro(t, ambiente, vistoria) : { outras: [], seguidas: [] }
      if (chegada && (recebida || recusada))
        await compararAsSeguintes(chegada, recebida || primeiraRecusada(vistoria, outras), seguidas, mudancas)
      for (const [qual, campos] of mudancas) {
        t.atualizar(`${raiz}/vistorias/${qual}`, campos)
        const assinaturas = 'participantes' in campos && (await t.ler(`${raiz}/frota_assinaturas/${qual}`))
        if (assinaturas) t.atualizar(`${raiz}/frota_assinaturas/${qual}`, { participantes: campos.participantes })
      }
      if (!chegada) return
      // Uma confirmação não muda o carro: só a chegada da vistoria, e a recusa.
      const comEla = chegou ? comAsVistorias(veiculo, [vistoria]) : veiculo
      const ficou = {
        ...(recusada ? semARecusada(comEla, vistoria, outras) : comEla),
        ...(usaALiberacao(vistoria, veiculo) && { liberacaoKm: null }),
      }
      if (recusada && !chegou)
        await esquecer(chegada, seguidas, ficou.kmAtual === veiculo.kmAtual ? null : ficou.kmAtual)
      const resumos = RESUMOS.filter(campo => !isDeepStrictEqual(ficou[campo], veiculo[campo]))
      if (resumos.length)
        t.atualizar(`${raiz}/veiculos/${veiculo.id}`, Object.fromEntries(resumos.map(campo => [campo, ficou[campo]])))
    }),
})
