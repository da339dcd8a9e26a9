import { bancoDeDados } from '@nuvem/cliente/banco'
import { paraMs } from '@/data/calendario/fuso'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { transacaoMedida } from '@/data/leituras/transacao'
import { temServidor } from '@/data/offline/useTemServidor'
import { contarNaGravacao } from '@/data/trilha/registrar'
import { lerModelos } from '../modelo/normalizarModelo'
import type { CrachasConfig, ModeloDeCracha } from '../tipos'

/** O banco guarda até 1 MiB num documento; a sobra é dos campos que ele mesmo escreve. */
const MAIOR_CONFIG = 950 * 1024

const emKB = (bytes: number) => Math.round(bytes / 1024)
const daArteAntiga = (endereco: unknown) => typeof endereco === 'string' && endereco.startsWith('data:')

const temArteDentro = ({ fundoFrente, fundoVerso, campos }: ModeloDeCracha) =>
  [fundoFrente, fundoVerso, ...campos.map(({ imagemUrl }) => imagemUrl)].some(daArteAntiga)

/** O que dizer quando os modelos não cabem mais no documento; vazio, quando cabem. */
export function excessoDosModelos(config: CrachasConfig, maximo = MAIOR_CONFIG): string {
  const tamanho = new TextEncoder().encode(JSON.stringify(config)).length
  if (tamanho <= maximo) return ''
  const comArte = lerModelos(config.modelos)
    .filter(temArteDentro)
    .map(({ nome }) => `"${nome}"`)
  const saida = comArte.length
    ? `A arte de ${comArte.join(', ')} está guardada dentro do modelo (formato antigo): envie a arte de novo no estúdio — ela passa a ficar guardada à parte.`
    : 'Exclua modelos que não usa mais.'
  return `Os modelos passaram do limite do banco (${emKB(tamanho)} KB de ${emKB(maximo)} KB). ${saida}`
}

/** Não grava nada: `message` já diz o que fazer. */
export class ModelosNaoCabem extends Error {}

const idDe = (guardado: unknown) => lerModelos([guardado])[0]!.id

/**
 * É pela hora que o estúdio de um colega sabe que o modelo mudou: a do que se grava passa sempre a do que lá estava, ainda que
 * este aparelho ande atrasado.
 */
function horaDepoisDe(guardado: unknown, { atualizadoEm }: ModeloDeCracha): Pick<ModeloDeCracha, 'atualizadoEm'> {
  if (!atualizadoEm) return {}
  const anterior = guardado ? (paraMs(lerModelos([guardado])[0]!.atualizadoEm) ?? 0) : 0
  return anterior < paraMs(atualizadoEm)! ? { atualizadoEm } : { atualizadoEm: new Date(anterior + 1).toISOString() }
}

function comOModelo(guardados: readonly unknown[], modelo: ModeloDeCracha): unknown[] {
  const semOutroPadrao = guardados.map(outro => {
    const { id, empresaId, padrao } = lerModelos([outro])[0]!
    const perdeAMarca = modelo.padrao && padrao && id !== modelo.id && empresaId === modelo.empresaId
    if (!perdeAMarca) return outro
    // Também ele mudou: o estúdio que o tem aberto tomaria a marca de volta ao salvar.
    return { ...(outro as object), padrao: false, ...horaDepoisDe(outro, modelo) }
  })
  const lugar = guardados.findIndex(outro => idDe(outro) === modelo.id)
  return lugar < 0 ? [...semOutroPadrao, modelo] : semOutroPadrao.with(lugar, modelo)
}

const semOModelo = (guardados: readonly unknown[], id: string): unknown[] =>
  guardados.filter(outro => idDe(outro) !== id)

/** Muda a lista como ela está no servidor: o que os colegas salvaram nesse meio-tempo fica. `contada` é o que a trilha diz. */
async function mudarModelos(contada: object, mudanca: (guardados: readonly unknown[]) => unknown[]): Promise<void> {
  if (!temServidor()) throw new Error('sem conexão com o servidor — os modelos só se gravam com internet')
  const ref = docDoAmbiente('config', 'crachas')
  await transacaoMedida(bancoDeDados, async t => {
    const { modelos, assinaturas } = (await t.get(ref)).data<CrachasConfig>() ?? {}
    const depois = mudanca(Array.isArray(modelos) ? modelos : [])
    const excesso = excessoDosModelos({ modelos: depois, ...(assinaturas && { assinaturas }) })
    if (excesso) throw new ModelosNaoCabem(excesso)
    t.set(ref, { modelos: depois }, { merge: true })
    contarNaGravacao(t, { acao: 'alteracao', colecao: 'config', docId: 'crachas', antes: null, depois: contada })
  })
}

/** Devolve o modelo como ficou guardado. */
export async function gravarModelo(modelo: ModeloDeCracha): Promise<ModeloDeCracha> {
  let salvo = modelo
  await mudarModelos({ modeloSalvo: modelo.nome }, guardados => {
    const anterior = guardados.find(guardado => idDe(guardado) === modelo.id)
    salvo = { ...modelo, ...horaDepoisDe(anterior, modelo) }
    return comOModelo(guardados, salvo)
  })
  return salvo
}

export const apagarModelo = ({ id, nome }: ModeloDeCracha): Promise<void> =>
  mudarModelos({ modeloExcluido: nome }, guardados => semOModelo(guardados, id))
