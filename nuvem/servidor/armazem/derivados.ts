import type { TabelaDeAcesso } from '../../comum/acesso'
import { camposLembrados } from '../../comum/anteriores'
import type { Banco } from '../banco'
import { type Copia, refazerCopias } from './copias'
import { type Heranca, preencherHerancas } from './herancas'
import type { Historico } from './historicos'
import type { Lembrada } from './passados'
import { Andamento } from './porPartes'
import { type CopiaReunida, fontesDaReuniao, refazerReunioes } from './reunioes'

/** Quem repete um campo que o seu dono também repete de outro vem depois dele, ou ficaria com o valor antigo. */
function donosPrimeiro(herancas: readonly Heranca[]): Heranca[] {
  const vistas = new Set<Heranca>()
  const comOsDonos = (heranca: Heranca): Heranca[] => {
    if (vistas.has(heranca)) return []
    vistas.add(heranca)
    const doDono = herancas.filter(({ para, campo }) => para === heranca.de && campo === heranca.valor)
    return [...doDono.flatMap(comOsDonos), heranca]
  }
  return herancas.flatMap(comOsDonos)
}

/** O que a tabela de acesso manda o servidor manter sozinho, a partir do que as pessoas gravam. */
export function derivadosDe<Ator>(tabela: TabelaDeAcesso<Ator>) {
  const copias: Copia[] = []
  const reunioes: CopiaReunida[] = []
  const historicos: Historico[] = []
  const herancas: Heranca[] = []
  const lembradas: Lembrada[] = []
  for (const [para, { copiaDe, historicoDe, herda, lembra }] of Object.entries(tabela)) {
    if (copiaDe) {
      const { colecao: de, campos, reune, passado } = copiaDe
      if (reune) reunioes.push(...fontesDaReuniao({ de, para, campos, reune }))
      else
        copias.push({
          de,
          para,
          campos,
          lembra: camposLembrados(lembra).map(({ campo }) => campo),
          passado,
          herda: herda?.map(({ campo }) => campo),
        })
    } else if (lembra) lembradas.push({ colecao: para, lembra })
    if (historicoDe) historicos.push({ ...historicoDe, para })
    for (const campo of herda ?? []) herancas.push({ ...campo, para })
  }
  return { copias, reunioes, historicos, lembradas, herancas: donosPrimeiro(herancas) }
}

/**
 * Uma nota diz que a cópia está feita. A versão que não mantém a cópia apaga a nota: quem volta à mais nova tem-na feita de
 * novo, e não como ficou quando deixou de mudar com os originais.
 */
async function esquecerNotas(banco: Banco, notas: string, mantidas: readonly { para: string }[]): Promise<void> {
  const nossas = new Set(mantidas.map(({ para }) => para))
  for (const { id } of await banco.buscar(notas)) if (!nossas.has(id)) await banco.apagar(`${notas}/${id}`)
}

/** O que esta versão mantém e outra não manteve fica certo antes de o servidor atender alguém. */
export async function porEmDia(
  banco: Banco,
  { copias, reunioes, herancas }: Omit<ReturnType<typeof derivadosDe>, 'historicos' | 'lembradas'>,
): Promise<void> {
  await esquecerNotas(banco, 'copias', [...copias, ...reunioes])
  await esquecerNotas(banco, 'herancas', herancas)
  const andamento = new Andamento()
  await refazerCopias(banco, copias, andamento)
  await refazerReunioes(banco, reunioes, andamento)
  await preencherHerancas(banco, herancas, andamento)
}
