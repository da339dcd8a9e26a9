/*
 * Judges a face against those in use in the same base, then saves it and marks the person's
 * record. The order matters: the verdict comes first and can end the call before anything is
 * written, then the photo, the face and the record follow. Nothing is remembered between calls, so
 * a confirmed second call reads and judges everything again.
 */
import { apagarCampo, onde } from '@nuvem/cliente/banco'
import type { PartesDe } from '@nuvem/comum/colecoes'
import { enviarFotoDaPessoa } from '@/data/arquivos/envios'
import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem, updateItem } from '@/data/gravacao/itens'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { type Descritor, descritorParaGravar, emTresCasas, faceDistance } from '@/data/rosto/descritor'
import { rostosMaisParecidos } from '@/data/rosto/duplicidadeFacial'
import { pareceOutraPessoa, type VereditoDoCadastro, vereditoDoCadastroFacial } from '@/data/rosto/vereditoDoCadastro'
import type { BaseDeRostos, BiometriaFacial } from '../../tipos'
import type { RostoLido } from './lerRosto'

export interface DonoDoRosto {
  pessoaId: string
  nome: string
  colecao: BaseDeRostos
  /** Uma foto tirada às pressas na porta serve para reconhecer, e não toma o lugar do retrato da ficha. */
  mantemRetrato?: boolean
}

export interface CadastroDoRosto {
  /** "a-confirmar": nada foi gravado. */
  desfecho: 'cadastrada' | 'atualizada' | 'a-confirmar'
  /**
   * Returned in every outcome; when confirmation is needed, its message is what the person is
   * asked.
   */
  veredito: VereditoDoCadastro
}

/**
 * Each base of faces belongs to one collection of records, which also receives the photo.
 */
const FICHAS = { biometria: 'funcionarios', biometria_eventos: 'prestadores' } as const

/**
 * A null distance stands for no current face, or one with an empty descriptor, so a first
 * registration isn't judged as a swap. The nearest other person may also be missing.
 */
function julgarRosto(descriptor: Descritor, atual: BiometriaFacial | undefined, dosOutros: BiometriaFacial[]) {
  const { melhor } = rostosMaisParecidos(descriptor, dosOutros)
  return vereditoDoCadastroFacial({
    distanciaDoAtual: atual?.descriptor?.length ? emTresCasas(faceDistance(descriptor, atual.descriptor)) : null,
    distOutro: melhor && emTresCasas(melhor.dist),
    nomeOutro: melhor?.nome,
  })
}

/**
 * Builds a copy of the old face under a new id, because the current document is about to be
 * overwritten. Being inactive, it stays out of later comparisons.
 */
function rostoAposentado(colecao: BaseDeRostos, rosto: BiometriaFacial): ItemDoLote<BaseDeRostos> {
  const { funcionarioId, nome, descriptor, fotoUrl, lidoEm, descriptorV2, descriptorV2Em, amostras } = rosto
  const data = {
    funcionarioId,
    nome,
    descriptor,
    fotoUrl,
    lidoEm,
    descriptorV2,
    descriptorV2Em,
    amostras,
    ativo: false,
    substituidoEm: agoraEmISO(),
    substituidoMotivo: 'Trocado por um rosto diferente, com confirmação',
  }
  return { name: colecao, id: novoDocumento(colecao).id, data, criar: true }
}

/** O que se sabia do rosto anterior não vale para o novo. */
const semOAnterior = (): PartesDe<BaseDeRostos> =>
  Object.fromEntries(
    ['descriptorV2', 'descriptorV2Em', 'descriptorV2Origem', 'amostras', 'amostrasDe', 'amostrasV2'].map(c => [
      c,
      apagarCampo(),
    ]),
  )

async function marcarFicha({ pessoaId, colecao, mantemRetrato }: DonoDoRosto, fotoUrl: string | null): Promise<void> {
  const doPrestador = colecao === 'biometria_eventos' && {
    temBiometria: true,
    biometriaAtualizadaEm: agoraEmISO(),
    ...(mantemRetrato && { fotoDesatualizada: true }),
  }
  // A new photo clears the outdated mark, but `doPrestador` is spread last below, so the mark set
  // by `mantemRetrato` wins.
  const daFoto = fotoUrl && { fotoUrl, ...(doPrestador && { fotoDesatualizada: false }) }
  // A failure in this write is swallowed; one in the write that turns on facial punching reaches
  // the caller.
  if (daFoto || doPrestador) await updateItem(FICHAS[colecao], pessoaId, { ...daFoto, ...doPrestador }).catch(() => {})
  if (colecao === 'biometria') await updateItem('funcionarios', pessoaId, { usaPontoFacial: true })
}

export async function gravarBiometria(
  dono: DonoDoRosto,
  { descriptor, foto, descriptorV2 }: RostoLido,
  confirmado = false,
): Promise<CadastroDoRosto> {
  const { pessoaId, nome, colecao, mantemRetrato } = dono
  const emUso = await lerUmaVez<BiometriaFacial>(colecao, onde('ativo', '==', true))
  const atual = emUso.find(({ funcionarioId }) => funcionarioId === pessoaId)
  const dosOutros = emUso.filter(({ funcionarioId }) => funcionarioId !== pessoaId)
  const veredito = julgarRosto(descriptor, atual, dosOutros)
  if (veredito.exigeConfirmacao && !confirmado) return { desfecho: 'a-confirmar', veredito }

  // Só agora: quem desiste não deixa a foto de uma pessoa na pasta de outra.
  const enviada =
    !mantemRetrato && foto.file && enviarFotoDaPessoa(pessoaId, foto.file, FICHAS[colecao]).catch(() => null)
  // A photo already stored is reused by its address. A failed upload becomes null, and the face is
  // saved without a photo.
  const fotoUrl = foto.url ?? ((await enviada) || null)
  const rosto = {
    nome,
    descriptor: descritorParaGravar(descriptor),
    ativo: true,
    lidoEm: agoraEmISO(),
    ...(descriptorV2 && { descriptorV2, descriptorV2Em: agoraEmISO() }),
  }
  // The erasures come before `rosto` so that a fresh `descriptorV2` overrides its own deletion; in
  // the other order it would be lost. `fotoUrl` is left out when null, which keeps the earlier
  // photo. If the distance points to another person, the old face goes into the same batch as a
  // retired copy.
  if (atual)
    await gravarEmLote([
      {
        name: colecao,
        id: atual.id,
        atualizar: true,
        data: { ...semOAnterior(), ...rosto, ...(fotoUrl && { fotoUrl }) },
      },
      ...(pareceOutraPessoa(veredito.distanciaDoAtual ?? null) ? [rostoAposentado(colecao, atual)] : []),
    ])
  else await addItem(colecao, { funcionarioId: pessoaId, ...rosto, fotoUrl })
  await marcarFicha(dono, fotoUrl)
  return { desfecho: atual ? 'atualizada' : 'cadastrada', veredito }
}
