import { pagasNaRescisao } from '@/afastamentos/ferias/lancamento'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { RespostaDoPublicado } from '@/comunicacao/publicados/respostas'
import { diasDeFalta } from '@/escalas/jornada/ausenciasPorDia'
import type { ParteDoPortal, QuemPedeNoPortal } from '../../meu/servidor/quemPede'
import { type FeriasNoPortal, feriasDaPessoa } from '../feriasDaPessoa'

async function lerFerias({ contexto, ambiente, ficha, hoje }: QuemPedeNoPortal): Promise<FeriasNoPortal> {
  const daPessoa = ['funcionarioId', '==', ficha.id] as ['funcionarioId', '==', string]
  const buscar = <T>(colecao: string, ...filtros: ['status', '==', string][]) =>
    contexto.banco.buscar<T>(`orgs/${ambiente}/${colecao}`, { filtros: [daPessoa, ...filtros] })
  const [ferias, faltas, publicados] = await Promise.all([
    buscar<Ferias>('ferias'),
    buscar<Ocorrencia>('ocorrencias_do_ponto', ['status', '==', 'Falta']),
    buscar<RespostaDoPublicado>('respostas_dos_publicados'),
  ])
  return feriasDaPessoa({
    admissao: ficha.admissao,
    ferias: ferias.filter(uma => !pagasNaRescisao(uma, ficha)),
    faltas: diasDeFalta(faltas),
    comAviso: new Set(publicados.flatMap(({ tipo, referencia }) => (tipo === 'aviso_ferias' ? referencia : []))),
    hoje,
  })
}

/** A quem saiu não se diz que ainda tem dias a marcar: eles se pagam no acerto. */
const DE_QUEM_SAIU = 'As férias que faltavam entram no acerto da sua saída. Os recibos estão em Documentos.'

export const parteDasFerias: ParteDoPortal<FeriasNoPortal> = async quem =>
  !estaAtivaEm(quem.ficha, quem.hoje)
    ? { ok: false, motivo: { codigo: 'desligada', texto: DE_QUEM_SAIU } }
    : { ok: true, dados: await lerFerias(quem) }
