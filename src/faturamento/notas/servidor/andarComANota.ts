import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { autorizacaoSimulada } from '../novaNota'
import { EM_EMISSAO, notaEmAndamento } from '../situacaoDaNota'
import { cancelarNaSefin, consultarAnalise } from './cancelarNaSefin'
import { emitirNaSefin } from './emitirNaSefin'
import { caminhoDaNota } from './guardados'
import { autorizarNota, mudarNota, type NotaEmCurso } from './notaEmCurso'
import { conectarASefin } from './sefin'

async function falarComASefin(meios: Meios, orgId: string, emCurso: NotaEmCurso): Promise<unknown> {
  const { banco, raiz, nota } = emCurso
  const empresa = await banco.ler<Empresa>(`${raiz}/empresas/${nota.empresaId}`)
  if (!empresa) throw new Error('A empresa desta nota não existe mais.')
  const sefin = await conectarASefin(meios, orgId, empresa, nota.ambiente)
  if (nota.situacao === 'cancelamento_solicitado') return cancelarNaSefin(emCurso, sefin)
  return (nota.situacao === 'em_analise_fiscal' ? consultarAnalise : emitirNaSefin)(emCurso, sefin)
}

/** Dá o próximo passo. Uma falha fica anotada na nota, que volta na rodada seguinte e não segura as outras. */
export async function andarComANota(meios: Meios, orgId: string, emCurso: NotaEmCurso): Promise<unknown> {
  const { nota } = emCurso
  const emitindo = EM_EMISSAO.includes(nota.situacao)
  if (nota.simulada)
    return emitindo
      ? autorizarNota(emCurso, autorizacaoSimulada(nota, agoraEmISO()))
      : mudarNota(emCurso, { situacao: 'cancelada' })
  try {
    await falarComASefin(meios, orgId, emCurso)
  } catch (erro) {
    // Se o commit que falhou na volta chegou a entrar, a nota já terminou e não pode regredir.
    const agora = await emCurso.banco.ler<typeof nota>(caminhoDaNota(emCurso.raiz, nota.id))
    if (!agora || !notaEmAndamento(agora)) return
    const ultimaFalha = erro instanceof Error ? erro.message : String(erro)
    await mudarNota(emCurso, { ultimaFalha, ...(emitindo && { situacao: 'erro_transitorio' }) })
  }
}
