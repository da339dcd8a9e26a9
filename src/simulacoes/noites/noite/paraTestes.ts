import type { Prestador } from '@/cadastro/prestador'
import type { Dia } from '@/data/calendario/dias'
import type { Identificado } from '@/noites/porta/registrar'
import type { Vida } from '../../paraTestes'
import type { Recados } from '../escritorio/paraTestes'
import { diariaEm, type Funcao, type Noite, pessoa } from '../paraTestes'
import type { Coordenador, Porta } from '../porta/paraTestes'

const FOTO = 'data:image/jpeg;base64,AAAA'
const PELO_ROSTO = { via: 'rosto' as const, confianca: 0.6 }
const peloCpf = (veredito: 'confere' | 'nao_confere'): Omit<Identificado, 'prestador'> => ({
  via: 'cpf',
  prova: { foto: FOTO, conferencia: { veredito, distancia: veredito === 'confere' ? 0.3 : 0.9, pareceCom: null } },
})
const ninguem: Coordenador = () => null

interface Mundo {
  vida: Vida
  noites: readonly Noite[]
  gente: readonly Prestador[]
  porta: Porta
  /** Um minuto qualquer entre duas horas da noite; depois das 24, é já a madrugada. */
  entre(data: Dia, de: number, ate: number, fazer: () => Promise<unknown>): void
  pagarEmDinheiro(id: string, centavos: number): void
}

/** Marca tudo o que acontece numa noite, da chegada à madrugada, e devolve o que o coordenador conta dela. */
export function viverNoite(noite: Noite, { vida, noites, gente, porta, entre, pagarEmDinheiro }: Mundo): Recados {
  const { sorte, balanco } = vida
  const { data, esperados, lugarDe, trabalharam, casa } = noite
  const recados: Recados = { sairam: new Map(), metade: new Set(), emDinheiro: new Set(), primos: new Map() }
  const trocados = () => new Set(lugarDe.values())
  const chamadosNaData = () =>
    new Set(noites.flatMap(n => (n.data === data ? [...n.esperados.keys(), ...n.lugarDe.keys()] : [])))
  const livrePara = (funcao: Funcao) => {
    const ocupados = chamadosNaData()
    const livres = gente.filter(p => !ocupados.has(p.id) && p.funcoes!.includes(funcao))
    return livres.length ? sorte.um(livres) : null
  }

  function trabalhou(id: string, funcao: Funcao) {
    const diaria = { funcao, devidoCentavos: diariaEm(casa, funcao) }
    trabalharam.set(id, diaria)
    const cedo = sorte.chance(0.06)
    const sair = () => porta.passar('saida', { id, ...PELO_ROSTO }, ninguem)
    if (cedo) entre(data, 24, 26, sair)
    else if (sorte.chance(0.92)) entre(data, 28, 29, sair)
    else if (sorte.chance(0.5)) recados.sairam.set(id, 'saiu com a van da casa')
    if (cedo && sorte.chance(0.6)) {
      diaria.devidoCentavos /= 2
      recados.metade.add(id)
    }
  }

  /** Quem chega, e o lugar de quem o coordenador lhe dá, se der algum. */
  async function chegar(id: string, noLugarDe: string | null) {
    const funcao = esperados.get(noLugarDe ?? id)
    const podia = noLugarDe
      ? !trabalharam.has(noLugarDe) && !trocados().has(noLugarDe)
      : esperados.has(id) && !trocados().has(id)
    const como = sorte.chance(0.06) ? peloCpf('confere') : PELO_ROSTO
    const recusa = await porta.passar('entrada', { id, ...como }, faltam =>
      faltam.some(e => e.prestadorId === noLugarDe) ? noLugarDe : null,
    )
    const resposta = podia === !recusa ? 'certas' : podia ? 'acusacoes' : 'erradas'
    const quem = noLugarDe ? `${id} no lugar de ${noLugarDe}` : id
    balanco.anotar('porta', resposta, `${quem} em ${casa.nome}, ${data}: ${recusa || 'entrou'}`)
    if (recusa || !funcao) return
    if (noLugarDe) lugarDe.set(id, noLugarDe)
    trabalhou(id, funcao)
  }

  const avisaram = new Set<string>()
  for (const [id, funcao] of esperados) {
    const sina = sorte.inteiro(1, 100)
    if (sina <= 8) continue
    if (sina <= 12) {
      // O primo que também trabalha por noite.
      const primo = livrePara(funcao)
      if (primo) entre(data, 19, 20, () => chegar(primo.id, id))
    } else if (sina <= 14) {
      // O que ninguém conhece, e entra com o CPF dele.
      const primo = pessoa(sorte, `x${noites.length}${id}`, [funcao])
      entre(data, 19, 20, async () => {
        const recusa = await porta.passar('entrada', { id, ...peloCpf('nao_confere') }, ninguem)
        if (recusa) return balanco.anotar('porta', 'acusacoes', `o primo de ${id}: ${recusa}`)
        recados.primos.set(id, primo)
        esperados.delete(id)
        esperados.set(primo.id, funcao)
        trabalharam.set(primo.id, { funcao, devidoCentavos: diariaEm(casa, funcao) })
      })
    } else if (sina <= 26) {
      if (sorte.chance(0.5)) avisaram.add(id)
      entre(data, 21, 23, () => chegar(id, null))
    } else entre(data, 19, 20, () => chegar(id, null))
  }
  // Quem aparece a ver se há trabalho.
  const curioso = sorte.um(gente)
  if (sorte.chance(0.3) && !chamadosNaData().has(curioso.id)) entre(data, 19, 21, () => chegar(curioso.id, null))

  // Às nove, o coordenador chama quem substitua os que faltam.
  entre(data, 21, 21.1, async () => {
    for (const [id, funcao] of esperados) {
      if (trabalharam.has(id) || avisaram.has(id) || trocados().has(id)) continue
      const outro = sorte.chance(0.7) && livrePara(funcao)
      if (outro) entre(data, 21.5, 22.5, () => chegar(outro.id, id))
    }
  })
  entre(data, 29, 29.2, async () => {
    if (!sorte.chance(0.25)) return
    for (const [id, { devidoCentavos }] of [...trabalharam].slice(0, sorte.inteiro(1, 2))) {
      if (id.startsWith('x')) continue
      recados.emDinheiro.add(id)
      pagarEmDinheiro(id, devidoCentavos)
    }
  })
  // O tablet que perde a rede: volta de madrugada, ou já depois de o escritório fechar a noite.
  if (sorte.chance(0.15)) {
    entre(data, 18, 22, () => porta.perderRede())
    const volta = sorte.chance(0.6) ? 29.5 : 37
    entre(data, volta, volta + 0.2, async () => {
      for (const recusa of await porta.voltarRede())
        balanco.anotar('porta', 'acusacoes', `${casa.nome}, ${data}, depois de voltar a rede: ${recusa}`)
    })
  }
  return recados
}
