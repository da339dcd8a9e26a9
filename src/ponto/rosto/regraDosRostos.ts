import type { MudancaDeDocumento, Procura, RegraDaColecao } from '@nuvem/comum/acesso'
import type { Filtro } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { mudou, soMudou } from '@nuvem/comum/mudanca'
import { ehDescritor } from '@/data/rosto/descritor'
import { lerAmostras, MAX_REFERENCIAS } from '@/data/rosto/faceAmostras'
import { type Ator, atorPodeAcompanhar, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import type { BaseDeRostos } from '../tipos'

const DO_APRENDIZADO = ['amostras', 'amostrasDe', 'amostrasAtualizadaEm', 'atualizadoEm']
/** Um tablet pode ser levado da parede: fica só com o que usa para reconhecer. */
const FORA_DO_TABLET = ['fotoUrl', 'descriptorV2', 'amostrasV2']

const TELAS_DOS_ROSTOS_DE_EVENTO = ['prestadores', 'eventos-checkin', 'eventos-campo-rosto']

/** Quem troca um rosto entra, e recebe, no lugar de outro: é só de quem abre uma tela que os cadastra. */
const cadastraRostos = (base: BaseDeRostos, { role, permissoes, isSuperAdmin }: Ator): boolean =>
  base === 'biometria' || TELAS_DOS_ROSTOS_DE_EVENTO.some(tela => podeAbrir(role, tela, permissoes, isSuperAdmin))

export const mudaRostos = (base: BaseDeRostos, quem: Ator): boolean =>
  temPapel(quem, 'Admin', 'Operacional', 'RH') && cadastraRostos(base, quem)

const baseDoTablet = ({ perfil }: Ator): BaseDeRostos =>
  perfil?.dispositivoTipo === 'eventos' ? 'biometria_eventos' : 'biometria'

const saoAmostras = (amostras: unknown): boolean =>
  Array.isArray(amostras) &&
  amostras.length < MAX_REFERENCIAS &&
  lerAmostras(amostras).filter(ehDescritor).length === amostras.length

/** Um descritor mais curto fica perto de todo mundo: a distância só conta os números que ele tem. */
function temFormaDeRosto(mudanca: MudancaDeDocumento): boolean {
  const { depois } = mudanca
  if (!depois) return true
  if ((!mudanca.antes || mudou(mudanca, 'descriptor')) && !ehDescritor(depois.descriptor)) return false
  return !mudou(mudanca, 'amostras') || saoAmostras(depois.amostras ?? [])
}

/** O tablet que estava sem rede não traz de volta o rosto que o RH entretanto trocou. */
const aprendeuDesteRosto = ({ depois }: MudancaDeDocumento): boolean =>
  Array.isArray(depois?.descriptor) && depois.amostrasDe === depois.descriptor[0]

/** Dois que trocam o rosto da mesma pessoa ao mesmo tempo deixariam os dois a valer: fica o do primeiro. */
function ficaSoUmEmUso(base: BaseDeRostos, { id, antes, depois }: MudancaDeDocumento, procurar?: Procura): true {
  if (depois?.ativo !== true || antes?.ativo === true) return true
  const emUso = procurar?.(base, [
    ['funcionarioId', '==', depois.funcionarioId ?? null],
    ['ativo', '==', true],
  ])
  recusarSe(
    emUso?.some(outro => outro.id !== id) &&
      'O rosto desta pessoa acabou de ser trocado por outro. Feche, abra a ficha de novo e confira-o.',
  )
  return true
}

/** Dos empregados, o tablet da porta de um evento só compara os rostos de quem lá pode autorizar uma troca. */
const naPorta = (base: BaseDeRostos, { autorizamTrocas }: Ator): Filtro[] =>
  base === 'biometria' && autorizamTrocas ? [['funcionarioId', 'in', [...autorizamTrocas]]] : []

export const regraDosRostos = (base: BaseDeRostos): RegraDaColecao<Ator> => ({
  ...leituraDe(base),
  linhas: (quem, porId) => [...leituraDe(base).linhas(quem, porId), ...naPorta(base, quem)],
  ocultos: ({ role }) => (role === 'Dispositivo' ? FORA_DO_TABLET : []),
  escreve: (quem, mudanca, _outro, procurar) =>
    temFormaDeRosto(mudanca) &&
    (quem.role === 'Dispositivo'
      ? baseDoTablet(quem) === base && soMudou(mudanca, DO_APRENDIZADO) && aprendeuDesteRosto(mudanca)
      : mudaRostos(base, quem) && atorPodeAcompanhar(quem, mudanca) && ficaSoUmEmUso(base, mudanca, procurar)),
  indices: [['funcionarioId'], ['ativo']],
})
