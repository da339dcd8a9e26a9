import type { RegraDaColecao } from '@nuvem/comum/acesso'
import { iguais } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { ehCriacao, naoApaga, naoMudou, soCresce, soMudou } from '@nuvem/comum/mudanca'
import type { DadosCrus } from '@nuvem/comum/valores'
import { paraMs } from '@/data/calendario/fuso'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { alcancaOPosto } from '../bens/quemGravaBens'
import type { AuditoriaDePosto, PromessaDeFalta } from '../tipos'
import { ehOAlmoxarifado } from './auditoria'

type Escreve = RegraDaColecao<Ator>['escreve']

const abre = ({ role, permissoes, isSuperAdmin }: Ator, ...telas: string[]): boolean =>
  telas.some(tela => podeAbrir(role, tela, permissoes, isSuperAdmin))

/** O que muda enquanto se lê e ao fechar; o resto fica como se abriu. */
const DA_AUDITORIA = ['leituras', 'fechadaEm', 'fechadaPorUid', 'fechadaPorNome', 'observacao', 'atualizadoEm']

/** Quem abre e quem fecha assina com o próprio nome. */
export const assinaAuditoria = ({ uid, nome }: Ator, dados: DadosCrus): DadosCrus => ({
  ...('abertaEm' in dados && { abertaPorUid: uid, abertaPorNome: nome }),
  ...(dados.fechadaEm ? { fechadaPorUid: uid, fechadaPorNome: nome } : {}),
})

/** Quem a abriu lê nela e a fecha; e um Admin, ou a de quem saiu da empresa ficaria aberta. Fechada, não muda mais. */
export const continuaAuditoria = (
  quem: Ator,
  { fechadaEm, abertaPorUid }: Pick<Partial<AuditoriaDePosto>, 'fechadaEm' | 'abertaPorUid'>,
): boolean => !fechadaEm && (abertaPorUid === quem.uid || temPapel(quem, 'Admin'))

/** Quem lia sem sinal não sabia que um Admin a tinha fechado: o que já vira no posto não falta nele. */
function leuAntesDeFechar(antes: Partial<AuditoriaDePosto>, { leituras = [] }: Partial<AuditoriaDePosto>): boolean {
  const fechadaMs = paraMs(antes.fechadaEm) ?? 0
  const jaLidas = antes.leituras ?? []
  return leituras
    .filter(leitura => !jaLidas.some(outra => iguais(outra, leitura)))
    .every(({ quando }) => (paraMs(quando) ?? Infinity) < fechadaMs)
}

export const escreveAuditoria: Escreve = (quem, mudanca, outro) => {
  if (!naoApaga(mudanca) || !abre(quem, 'auditoria-posto', 'ler-codigo')) return false
  const antes = mudanca.antes as Partial<AuditoriaDePosto> | null
  const depois = mudanca.depois as Partial<AuditoriaDePosto>
  if (!antes) {
    const { postoId = '', abertaPorUid, esperados, abertaEm, postoNome, clienteId } = depois
    const deEntao = { quando: abertaEm, nome: postoNome, clienteId }
    return (
      abertaPorUid === quem.uid &&
      Array.isArray(esperados) &&
      (ehOAlmoxarifado(postoId) || alcancaOPosto(quem, postoId, outro, deEntao))
    )
  }
  if (!soCresce(mudanca, 'leituras')) return false
  if (continuaAuditoria(quem, antes)) return soMudou(mudanca, DA_AUDITORIA)
  if (antes.abertaPorUid !== quem.uid && !temPapel(quem, 'Admin')) return false
  const soLeu = antes.abertaPorUid === quem.uid && soMudou(mudanca, ['leituras', 'atualizadoEm'])
  recusarSe(!(soLeu && leuAntesDeFechar(antes, depois)) && 'Esta conferência já foi fechada.')
  return true
}

/** Uma falta se explica, se renova e se encerra; encerrada, fica como estava. */
export const escreveFalta: Escreve = (quem, mudanca, outro) => {
  if (!naoApaga(mudanca) || !abre(quem, 'equipamentos') || !atorPode(quem, 'patrimonioMover')) return false
  const { situacao, postoId } = mudanca.depois as Partial<PromessaDeFalta>
  if (ehCriacao(mudanca)) return situacao === 'aberta' && alcancaOPosto(quem, postoId, outro)
  if (!naoMudou(mudanca, ['postoId', 'categoria', 'chave', 'porNome'])) return false
  recusarSe(mudanca.antes?.situacao !== 'aberta' && 'Esta falta já foi encerrada.')
  return true
}

export const assinaFalta = ({ nome }: Ator, dados: DadosCrus): DadosCrus =>
  'postoId' in dados ? { porNome: nome } : {}
