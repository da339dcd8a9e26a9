import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { somarDias } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { idDoCelular } from '@/escalas/batidas/tiposDeBatida'
import { type ContextoDaPagina, useAuth } from '@/sessao/contexto'
import { useOntem } from '@/shell/aparelho/useOntem'
import { ultimasDoAparelho } from '../repp'
import { useUltimasBatidas } from '../useUltimasBatidas'

const BATIDAS_DO_APARELHO = 100
/** Os publicados até dois meses adiante, e os de agora. */
const TURNOS_PROPRIOS = 100

/** De quem só bate por si, a ficha; de quem bate pelos outros, nada. */
export const fichaDeQuemBatePorSi = ({ profile }: Pick<ContextoDaPagina, 'profile'>): string =>
  (profile?.role === 'Colaborador' && profile.funcionarioId) || ''

/**
 * Tudo o que se lê para bater o ponto neste celular. O aparelho guarda a cópia por consulta: quem a quer ter sem rede faz estas mesmas
 * perguntas.
 */
export function useLeiturasDaBatida() {
  const quem = useAuth()
  const propria = fichaDeQuemBatePorSi(quem)
  const ontem = useOntem()
  const rostos = useCollection('biometria', onde('ativo', '==', true))
  const escalas = useCollection('escalas')
  const postos = useCollection('postos')
  // De si, cada um lê a escala, e sem data na consulta: a de outro dia não tem cópia sem rede. Dos outros bastam as coberturas.
  const turnos = useCollection(
    'turnos',
    ...(propria
      ? [ordenarPor('data', 'desc'), limitar(TURNOS_PROPRIOS)]
      : [onde('origem', '==', 'avulso'), onde('data', '>=', ontem), onde('data', '<=', somarDias(ontem, 2))]),
  )
  const doAparelho = useCollection('pontos', ...ultimasDoAparelho(idDoCelular(quem.uid), BATIDAS_DO_APARELHO))
  const minhas = useUltimasBatidas(propria ? [propria] : []).get(propria)
  return { propria, rostos, escalas, postos, turnos, doAparelho, minhas }
}
