import type { Prestador } from '@/cadastro/prestador'
import type { Identificado } from '@/eventos/porta/registrar'
import { conforme } from '../../mundos'
import type { Vida } from '../../paraTestes'
import type { Recados } from '../escritorio/paraTestes'
import { diariaEm, type Funcao, type Noite, pessoa, sobrepostas } from '../paraTestes'
import type { Coordenador, Porta } from '../porta/paraTestes'

const FOTO = 'data:image/jpeg;base64,AAAA'
const PELO_ROSTO = { via: 'rosto' as const, confianca: 0.6 }
const peloCpf = (veredito: 'confere' | 'nao_confere'): Omit<Identificado, 'prestador'> => ({
  via: 'cpf',
  prova: { foto: FOTO, conferencia: { veredito, distancia: veredito === 'confere' ? 0.3 : 0.9, pareceCom: null } },
})
const ninguem: Coordenador = () => null

export interface Mundo {
  vida: Vida
  noites: readonly Noite[]
  gente: readonly Prestador[]
  porta: Porta
  /** Um minuto qualquer entre duas horas contadas da meia-noite do dia da festa: a 28ª é quatro da madrugada. */
  entre(de: number, ate: number, fazer: () => Promise<unknown>): void
  pagarEmDinheiro(id: string, centavos: number): void
  /** O escritório, a quem o coordenador telefona: a rede da casa caiu, ou a festa desmarcou-se. */
  /** Entrou com os outros, sem passar na porta: queixa-se quando não recebe. */
  esquecido(id: string): void
  trocarPorTelefone(sai: string, entra: Prestador, funcao: Funcao): Promise<unknown>
  desmarcar(): Promise<unknown>
  /** O que o cartão da noite avisa a quem está de plantão. */
  avisos(): Promise<readonly { chave: string; texto: string }[]>
}

/** Marca tudo o que acontece numa noite, da chegada à madrugada; `recados` é o que o coordenador conta dela de manhã. */
export function viverNoite(noite: Noite, recados: Recados, mundo: Mundo): void {
  const { vida, noites, gente, porta, entre } = mundo
  const { sorte, balanco } = vida
  const { data, de, ate, esperados, lugarDe, trabalharam, casa } = noite
  const onde = `${casa.nome}, ${data} às ${de}h`
  const dispensados = new Set<string>()
  const semPorta = new Set<string>()
  const trocados = () => new Set(lugarDe.values())
  const chamados = () =>
    new Set(noites.flatMap(n => (sobrepostas(n, noite) ? [...n.esperados.keys(), ...n.chamados] : [])))
  const livrePara = (funcao: Funcao) => {
    const ocupados = chamados()
    const livres = gente.filter(p => !ocupados.has(p.id) && p.funcoes!.includes(funcao))
    const quem = livres.length ? sorte.um(livres) : null
    if (quem) noite.chamados.add(quem.id)
    return quem
  }

  function trabalhou(id: string, funcao: Funcao) {
    const diaria = { funcao, devidoCentavos: diariaEm(casa, funcao) }
    trabalharam.set(id, diaria)
    const cedo = sorte.chance(0.06)
    const sair = async () => {
      if (noite.desmarcada) return
      const recusa = await porta.passar('saida', { id, ...PELO_ROSTO }, ninguem)
      const presa = cedo && noite.soSaemNoFim
      const resposta = presa === !!recusa ? 'certas' : presa ? 'erradas' : 'acusacoes'
      balanco.anotar('saída', resposta, `${id}, ${onde}: ${recusa || 'saiu'}`)
      if (recusa) recados.sairam.set(id, 'foi embora cedo, com o coordenador')
    }
    if (cedo) entre(de + 4, ate - 1, sair)
    else if (sorte.chance(0.92)) entre(ate, ate + 0.9, sair)
    else if (sorte.chance(0.5)) recados.sairam.set(id, 'saiu com a van da casa')
    if (cedo && sorte.chance(0.6)) {
      diaria.devidoCentavos /= 2
      recados.metade.add(id)
    } else if (funcao === 'Recepção' && noite.vigilantes && sorte.chance(0.08)) {
      // Faltava quem revistasse à entrada.
      Object.assign(diaria, { funcao: 'Vigilante', devidoCentavos: diariaEm(casa, 'Vigilante') })
      recados.outraFuncao.set(id, 'Vigilante')
    }
  }

  /** Quem chega, e o lugar de quem o coordenador lhe dá, se der algum. `saiu`: o escritório já o pôs na equipe, no de outro. */
  async function chegar(id: string, noLugarDe: string | null, saiu?: string) {
    if (noite.desmarcada) return
    const funcao = esperados.get(noLugarDe ?? id)
    const podia = noLugarDe
      ? !trabalharam.has(noLugarDe) && !trocados().has(noLugarDe)
      : esperados.has(id) && !trocados().has(id)
    // Sem rede, só o coordenador sabe que já se chamou outro.
    if (dispensados.has(id) && !porta.temRede()) return
    const como = sorte.chance(0.06) ? peloCpf('confere') : PELO_ROSTO
    // O tablet sem rede ainda não sabe o que o escritório mudou: o coordenador, sim.
    const recusa = await porta.passar('entrada', { id, ...como }, faltam =>
      faltam.some(e => e.prestadorId === (noLugarDe ?? saiu)) ? (noLugarDe ?? saiu)! : null,
    )
    const resposta = podia === !recusa ? 'certas' : podia ? 'acusacoes' : 'erradas'
    const quem = noLugarDe ? `${id} no lugar de ${noLugarDe}` : id
    balanco.anotar('porta', resposta, `${quem} em ${onde}: ${recusa || 'entrou'}`)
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
      if (primo) entre(de - 1, de, () => chegar(primo.id, id))
    } else if (sina <= 14) {
      // O que ninguém conhece, e entra com o CPF dele.
      const primo = pessoa(sorte, `x${noites.indexOf(noite)}${id}`, [funcao])
      entre(de - 1, de, async () => {
        if (noite.desmarcada) return
        const recusa = await porta.passar('entrada', { id, ...peloCpf('nao_confere') }, ninguem)
        if (recusa) return balanco.anotar('porta', 'acusacoes', `o primo de ${id}, ${onde}: ${recusa}`)
        recados.primos.set(id, primo)
        noite.chamados.add(id)
        esperados.delete(id)
        esperados.set(primo.id, funcao)
        trabalharam.set(primo.id, { funcao, devidoCentavos: diariaEm(casa, funcao) })
      })
    } else if (sina <= 26) {
      if (sorte.chance(0.5)) avisaram.add(id)
      entre(de + 1, de + 3, () => chegar(id, null))
    } else if (sina <= 29) {
      entre(de - 1, de, async () => {
        semPorta.add(id)
      })
    } else entre(de - 1, de, () => chegar(id, null))
  }
  // Quem aparece a ver se há trabalho.
  const curioso = sorte.um(gente)
  if (sorte.chance(0.3) && !chamados().has(curioso.id)) entre(de - 1, de + 1, () => chegar(curioso.id, null))

  // Uma hora depois de começar, o coordenador chama quem substitua os que faltam: ele mesmo, ou por quem está de plantão.
  entre(de + 1, de + 1.1, async () => {
    for (const [id, funcao] of [...esperados]) {
      if (noite.desmarcada || trabalharam.has(id) || avisaram.has(id) || trocados().has(id)) continue
      const outro = sorte.chance(0.7) && livrePara(funcao)
      if (!outro) continue
      if (sorte.chance(0.3)) {
        await mundo.trocarPorTelefone(id, outro, funcao)
        dispensados.add(id)
        esperados.delete(id)
        esperados.set(outro.id, funcao)
        aguardados.add(outro.id)
        entre(de + 1.5, de + 2.5, () => chegar(outro.id, null, id))
      } else entre(de + 1.5, de + 2.5, () => chegar(outro.id, id))
    }
  })
  const aguardados = new Set(esperados.keys())
  entre(de + 3.1, de + 3.2, async () => {
    if (noite.desmarcada || !porta.temRede()) return
    for (const { chave, texto } of await mundo.avisos()) {
      if (!chave.includes('|faltantes|')) continue
      for (const [, id = ''] of texto.matchAll(/Pessoa (\w+)/g))
        if (!semPorta.has(id))
          balanco.anotar('quem não apareceu', trabalharam.has(id) ? 'acusacoes' : 'certas', `${id}, ${onde}`)
    }
  })
  entre(de, de + 0.1, async () => {
    for (const id of noite.desmarcada ? [] : semPorta) {
      const funcao = esperados.get(id)!
      trabalharam.set(id, { funcao, devidoCentavos: diariaEm(casa, funcao) })
      mundo.esquecido(id)
    }
  })
  entre(ate, ate + 0.1, async () => {
    for (const id of aguardados) if (!noite.desmarcada && !trabalharam.has(id)) noite.faltaram.add(id)
  })
  entre(ate + 1, ate + 1.2, async () => {
    if (!sorte.chance(conforme(0.25, 0.6))) return
    for (const [id, { devidoCentavos }] of [...trabalharam].slice(0, sorte.inteiro(1, conforme(2, 4)))) {
      if (id.startsWith('x') || semPorta.has(id)) continue
      recados.emDinheiro.add(id)
      mundo.pagarEmDinheiro(id, devidoCentavos)
    }
  })
  const azar = sorte.inteiro(1, 100)
  if (azar <= conforme(15, 20)) {
    // O tablet que perde a rede: volta de madrugada, ou já depois de o escritório fechar a noite.
    entre(de - 2, de + 2, () => porta.perderRede())
    const volta = sorte.chance(0.6) ? ate + 1.5 : ate + 9
    entre(volta, volta + 0.2, async () => {
      for (const recusa of await porta.voltarRede())
        balanco.anotar('porta', 'acusacoes', `${onde}, depois de voltar a rede: ${recusa}`)
    })
  } else if (azar <= conforme(20, 40)) {
    // A chuva: quem já lá estava recebe, e a casa paga-o.
    entre(de - conforme(1, 4), de + conforme(0, 0.8), async () => {
      noite.desmarcada = true
      await mundo.desmarcar()
    })
  }
}
