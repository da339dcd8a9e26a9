import type { EventoEsocial, SituacaoDoEventoEsocial } from '../../tipos'
import { doCatalogo } from '../catalogo'
import { estaEmAberto } from '../situacoes'
import type { MesaDoEsocial } from './mesa'

const JA_ACEITOS: readonly (SituacaoDoEventoEsocial | undefined)[] = ['aceito', 'substituido']

const ehAPrimeiraVez = (evento: EventoEsocial) =>
  estaEmAberto(evento) && !evento.substitui && evento.operacao !== 'alteracao' && evento.operacao !== 'exclusao'

const cadastrosEmAberto = (mesa: MesaDoEsocial, empresaId: string, codigo: string) =>
  mesa.lembrar(`em aberto ${empresaId} ${codigo}`, async () =>
    (await mesa.eventos(['empresaId', '==', empresaId], ['codigo', '==', codigo])).filter(ehAPrimeiraVez),
  )

/** O que todo evento espera sem que ninguém o diga: o empregador, o estabelecimento, a lotação e a admissão da pessoa. */
async function anterioresDeSempre(
  mesa: MesaDoEsocial,
  { codigo, empresaId, ambiente, referencia }: EventoEsocial<object>,
): Promise<string[]> {
  if (codigo === 'S-1000' || codigo === 'S-3000') return []
  const { id, esocial } = await mesa.empresa(empresaId!)
  const anteriores = [...(await cadastrosEmAberto(mesa, esocial?.filialDe || id, 'S-1000'))]
  if (doCatalogo(codigo)?.grupo !== 1)
    anteriores.push(...(await cadastrosEmAberto(mesa, id, 'S-1005')), ...(await cadastrosEmAberto(mesa, id, 'S-1020')))
  if (referencia?.funcionarioId && ['S-2205', 'S-2206', 'S-2230', 'S-2299', 'S-1200'].includes(codigo)) {
    for (const uma of await mesa.doEmpregador(id))
      anteriores.push(
        ...(await cadastrosEmAberto(mesa, uma, 'S-2200')).filter(
          admissao => admissao.referencia?.funcionarioId === referencia.funcionarioId,
        ),
      )
  }
  return anteriores.filter(anterior => anterior.ambiente === ambiente).map(anterior => anterior.id)
}

/** Uma admissão se descarta porque o governo já a tem por outro meio: quem a esperava não espera mais. */
const naoSeEspera = (evento: EventoEsocial | null): boolean =>
  JA_ACEITOS.includes(evento?.situacao) || (evento?.codigo === 'S-2200' && evento.situacao === 'descartado')

export async function dependenciasAceitas(mesa: MesaDoEsocial, ids: readonly string[]): Promise<boolean> {
  for (const id of ids) if (!naoSeEspera(await mesa.evento(id))) return false
  return true
}

/** Onde fica o evento que alguém mandou seguir. */
export async function entradaNaFila(
  mesa: MesaDoEsocial,
  evento: EventoEsocial<object>,
): Promise<Pick<EventoEsocial, 'situacao' | 'dependeDe'>> {
  const dependeDe = [...new Set([...(evento.dependeDe ?? []), ...(await anterioresDeSempre(mesa, evento))])]
  return { dependeDe, situacao: (await dependenciasAceitas(mesa, dependeDe)) ? 'na_fila' : 'aguardando_dependencia' }
}

/** Quem esperava por `antigo` passa a esperar por `novo`; sem ele, por mais ninguém. */
export async function trocarDependencia(mesa: MesaDoEsocial, antigo: string, novo?: string): Promise<void> {
  for (const { id, dependeDe = [] } of (await mesa.eventos(['dependeDe', 'array-contains', antigo])).filter(
    estaEmAberto,
  )) {
    // A transação não vê o que gravou: sem lembrar, a segunda troca desfaria a primeira.
    const esperados = await mesa.lembrar(`dependências ${id}`, async () => new Set(dependeDe))
    esperados.delete(antigo)
    if (novo) esperados.add(novo)
    mesa.mudarEvento(id, { dependeDe: [...esperados] })
  }
}
