import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { mudou, soMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import type { Ator } from '@/sessao/permissoes/ator'
import type { Atendente, VinculoDaConversa } from '../tipos'
import { comVinculo } from './comVinculo'
import { chaveDaConversa, telefoneGuardado } from './telefone'
import { abreTela, etiquetaDaPessoa } from './visibilidade'

const HORAS = ['criadoEm', 'atualizadoEm']
const CAMPOS_DA_NOVA = [
  'telefone',
  'chave',
  'nome',
  'vinculo',
  'funcionarioId',
  'empresaDaPessoa',
  'naoLidas',
  'status',
  'visivelPara',
  ...HORAS,
]

/** Quem começa uma conversa a vê, e só ela diz de que número é: a mensagem vai para lá. */
function podeNascer(quem: Ator, id: string, nova: DadosCrus): boolean {
  const { telefone, chave, naoLidas, status, visivelPara, funcionarioId = null } = nova
  const dono = comVinculo(nova.vinculo as VinculoDaConversa | null)
  return (
    Object.keys(nova).every(campo => CAMPOS_DA_NOVA.includes(campo)) &&
    telefoneGuardado(telefone) !== '' &&
    telefone === telefoneGuardado(telefone) &&
    chave === id &&
    chaveDaConversa(telefone) === id &&
    funcionarioId === (dono.funcionarioId ?? null) &&
    naoLidas === 0 &&
    status === 'aberta' &&
    iguais(visivelPara, [etiquetaDaPessoa(quem.uid)])
  )
}

/**
 * Quem leu, ou deu a conversa por resolvida, não viu o que o cliente escreveu enquanto isso ia a caminho, talvez sem sinal: continua
 * por ler, e aberta. O que a empresa lhe mandou entretanto não conta.
 */
export function juntaLeitura(guardada: DadosCrus | null, { lidaAte, ...pedidos }: DadosCrus): DadosCrus {
  const chegouOutra = typeof lidaAte === 'string' && String(guardada?.janelaClienteEm ?? '') > lidaAte
  if (!chegouOutra) return pedidos
  const { naoLidas: _, status: __, atribuidoA: ___, ...resto } = pedidos
  return resto
}

/** O resto da conversa é do servidor, conforme as mensagens vão e vêm. */
export function escreveConversa(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const { id, antes, depois } = mudanca
  if (!depois || !abreTela(quem, 'whatsapp')) return false
  if (!antes) return podeNascer(quem, id, depois)
  const dono = depois.atribuidoA as Atendente | null | undefined
  return (
    soMudou(mudanca, ['atribuidoA', 'status', 'naoLidas', ...HORAS]) &&
    (!mudou(mudanca, 'atribuidoA') || !dono || dono.uid === quem.uid) &&
    (depois.status === 'aberta' || depois.status === 'resolvida') &&
    (!mudou(mudanca, 'naoLidas') || depois.naoLidas === 0)
  )
}
