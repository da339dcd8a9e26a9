/*
 * Reads a person's holidays, absences and published documents and passes them to feriasDaPessoa.
 * Someone without a current job gets a refusal with an explanation, and none of these reads is
 * made.
 */
import { pagasNaRescisao } from '@/afastamentos/ferias/lancamento'
import { lerDiasQueFaltou } from '@/afastamentos/lerDiasQueFaltou'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import type { ParteDoPortal, QuemPedeNoPortal } from '../../meu/servidor/quemPede'
import { type FeriasNoPortal, feriasDaPessoa } from '../feriasDaPessoa'

async function lerFerias({ contexto, ambiente, ficha, hoje }: QuemPedeNoPortal): Promise<FeriasNoPortal> {
  const ler = leitorDeUmaVez(contexto.banco, ambiente)
  // The three reads run together, and one failure rejects the whole, so no balance is computed
  // from partial records.
  const [ferias, faltas, publicados] = await Promise.all([
    ler('ferias', ['funcionarioId', '==', ficha.id]),
    lerDiasQueFaltou(ler, ficha.id),
    ler('respostas_dos_publicados', ['funcionarioId', '==', ficha.id]),
  ])
  // Holidays paid on leaving are dropped before the sums. For 'aviso_ferias' the referencia is
  // matched against a holiday's start date, which is how avisoPublicado is found.
  return feriasDaPessoa({
    ficha,
    ferias: ferias.filter(uma => !pagasNaRescisao(uma, ficha)),
    faltas,
    comAviso: new Set(publicados.flatMap(({ tipo, referencia }) => (tipo === 'aviso_ferias' ? referencia : []))),
    hoje,
  })
}

/** A quem saiu não se diz que ainda tem dias a marcar: eles se pagam no acerto. */
const DE_QUEM_SAIU = 'As férias que faltavam entram no acerto da sua saída. Os recibos estão em Documentos.'

export const parteDasFerias: ParteDoPortal<FeriasNoPortal> = async quem =>
  quem.temEmprego
    ? { ok: true, dados: await lerFerias(quem) }
    : { ok: false, motivo: { codigo: 'desligada', texto: DE_QUEM_SAIU } }
