import type { Banco } from '@nuvem/servidor/banco'
import { hoje } from '@/data/calendario/fuso'
import { valoresDoDia } from '../../valores/vigencia'
import {
  camposDoRegistro,
  dadosDoCampo,
  entradasDoAlcance,
  escapouDaTrava,
  estaEmAberto,
  type RegistroNoAlcance,
  selosDoCampo,
} from '../camposDoRegistro'
import { chaveDoSelo, gerenciadoPelaCentral, type NomeDoAlcance } from '../mapeamentos'
import type { MarcaDaCentral } from '../marcaDaCentral'
import { seloDoRegistro } from '../seloDoCampo'
import type { RegistroGerenciado } from '../traducoes'
import {
  caminhoDoRegistro,
  empresaPadrao,
  gravarCampos,
  marcaDoAmbiente,
  noAlcance,
  registrosDaCentral,
  valoresPublicados,
} from './registrosDaCentral'

const POR_COMMIT = 100

type Plano = (alvo: RegistroNoAlcance) => Record<string, unknown>

/** Cada registro é relido no commit que o muda. Se a Central mudou no caminho, para: essa mudança faz a sua própria passada. */
async function cumprir(banco: Banco, orgId: string, marca: MarcaDaCentral, alvos: RegistroNoAlcance[], plano: Plano) {
  const porMudar = alvos.filter(alvo => Object.keys(plano(alvo)).length)
  for (let i = 0; i < porMudar.length; i += POR_COMMIT) {
    const seguiu = await banco.semGuardas().transacao(async t => {
      const { sequencia, acesso } = await marcaDoAmbiente(t, orgId)
      if (sequencia !== marca.sequencia || acesso !== marca.acesso) return false
      for (const alvo of porMudar.slice(i, i + POR_COMMIT)) {
        const caminho = caminhoDoRegistro(orgId, alvo)
        const registro = await t.ler<RegistroGerenciado>(caminho)
        if (registro && registro.empresaId === alvo.registro.empresaId)
          gravarCampos(t, caminho, plano({ ...alvo, registro }))
      }
      return true
    })
    if (!seguiu) return
  }
}

/**
 * Só muda o campo que está atrás do valor em vigor, e por isso pode repetir. Sem a trava, o que a equipe digitou num
 * campo nunca selado só cede às publicações de depois de `desdeSeq` e às que começam hoje.
 */
async function planoDosValores(
  banco: Banco,
  orgId: string,
  { trava }: MarcaDaCentral,
  desdeSeq: number,
): Promise<Plano> {
  const valores = valoresDoDia(await valoresPublicados(banco, orgId), hoje())
  return alvo => {
    if (!estaEmAberto(alvo.alcance, alvo.registro)) return {}
    const atrasados = camposDoRegistro(alvo, valores).filter(campo => {
      const { selo, vigente } = campo
      return selo
        ? selo.valorId !== vigente?.id || (trava && escapouDaTrava(alvo, campo))
        : vigente && (trava || vigente.seq > desdeSeq || vigente.vigencia.inicio === hoje())
    })
    return Object.assign(
      {},
      ...atrasados.flatMap(campo => [dadosDoCampo(alvo.registro, campo), selosDoCampo(alvo.registro, campo)]),
    )
  }
}

/** Leva os valores que valem hoje aos campos de todo o ambiente. */
export async function aplicarValores(banco: Banco, orgId: string, desdeSeq = Number.POSITIVE_INFINITY): Promise<void> {
  const marca = await marcaDoAmbiente(banco, orgId)
  if (!marca.acesso || !marca.sequencia) return
  const plano = await planoDosValores(banco, orgId, marca, desdeSeq)
  await cumprir(banco, orgId, marca, await registrosDaCentral(banco, orgId), plano)
}

export async function aplicarAoRegistro(
  banco: Banco,
  orgId: string,
  alcance: NomeDoAlcance,
  registro: RegistroGerenciado,
) {
  const marca = await marcaDoAmbiente(banco, orgId)
  if (!marca.trava) return
  const alvo = noAlcance(alcance, registro, await empresaPadrao(banco, orgId))
  await cumprir(banco, orgId, marca, [alvo], await planoDosValores(banco, orgId, marca, 0))
}

export async function congelarSelos(banco: Banco, orgId: string): Promise<void> {
  const marca = await marcaDoAmbiente(banco, orgId)
  if (marca.acesso) return
  await cumprir(banco, orgId, marca, await registrosDaCentral(banco, orgId), ({ alcance, registro }) =>
    Object.fromEntries(
      entradasDoAlcance(alcance)
        .filter(({ campo }) => (seloDoRegistro(registro, campo)?.estado ?? 'congelado') !== 'congelado')
        .map(({ campo }) => [`${gerenciadoPelaCentral}.${chaveDoSelo(campo)}.estado`, 'congelado']),
    ),
  )
}
