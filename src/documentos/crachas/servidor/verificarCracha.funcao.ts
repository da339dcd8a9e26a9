import { ErroDaNuvem } from '@nuvem/comum/erros'
import { type ContextoPublico, funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import type { DestinoDoLink } from '@nuvem/servidor/links'
import { z } from 'zod'
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import { contratoNaData } from '@/cadastro/contrato/vigenciaContratual'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { caminhoProtegidoDe } from '@/data/arquivos/nomes'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import { normalizarTexto } from '@/data/texto/basico'
import type { CrachaConferido, EstadoDoCracha } from '../conferir/tipos'
import type { CrachaEmitido } from '../tipos'
import { caminhoDoCracha, FINALIDADE } from './crachaNaMesa'

const MINUTOS_DA_FOTO = 10

async function destinoDoToken(
  { links, origem }: ContextoPublico,
  orgId: string,
  token: string,
): Promise<DestinoDoLink | null> {
  try {
    const destino = await links.conferir(FINALIDADE, token, origem)
    return destino.ambiente === orgId ? destino : null
  } catch (erro) {
    if (erro instanceof ErroDaNuvem && erro.code === 'not-found') return null
    throw erro
  }
}

/** Quem é readmitido, ou volta à empresa, recebe outro crachá: o que tinha ao sair não torna a valer. */
function saiuDepoisDele(
  { empresaId, emissaoISO, contratoAcabouEm }: CrachaEmitido,
  { contratosAnteriores = [], empresasAnteriores = [] }: Funcionario,
  dia: Dia,
): boolean {
  const saidas = [
    ...contratosAnteriores.map(({ desligamentoEm }) => desligamentoEm),
    ...empresasAnteriores.flatMap(passagem => (passagem.empresaId === empresaId ? passagem.ultimoDia : [])),
  ]
  return !!contratoAcabouEm || saidas.some(saida => emissaoISO <= saida && saida < dia)
}

function estadoDoCracha(cracha: CrachaEmitido, pessoa: Funcionario | null, dia: Dia): EstadoDoCracha {
  const { revogadoEm, empresaId, impresso } = cracha
  if (revogadoEm) return 'revogado'
  if (!pessoa || !estaAtivaEm(pessoa, dia) || saiuDepoisDele(cracha, pessoa, dia)) return 'desligado'
  // O de quem hoje vem por diária e vai ser contratado já se imprimiu.
  if (ehFreelancer(pessoa) && ehFreelancer(naData(pessoa, dia))) return 'desligado'
  // A da ficha, para quem vai passar a outra empresa do grupo já levar o crachá novo; o antigo vale até ao último dia nela.
  if (![pessoa.empresaId, empresaNoDia(pessoa, dia)].includes(empresaId)) return 'desligado'
  return impresso.cnvValidade && impresso.cnvValidade < dia ? 'vencido' : 'valido'
}

/** O crachá continua a ser da pessoa, mas quem o confere não pode tomar por de hoje a função que ela já não tem. */
function oQueMudou({ nome, funcao }: CrachaEmitido['impresso'], pessoa: Funcionario, dia: Dia) {
  const mudou = (impresso: string, ...deHoje: (string | undefined)[]) =>
    deHoje.every(valor => valor?.trim() && normalizarTexto(valor).trim() !== normalizarTexto(impresso).trim())
  const cargo = contratoNaData(pessoa, dia).cargo
  return {
    ...(mudou(nome, pessoa.nome) && { nomeDeHoje: pessoa.nome }),
    // A função que só começa no mês que vem já pode estar impressa.
    ...(mudou(funcao, cargo, pessoa.cargo) && { funcaoDeHoje: cargo }),
  }
}

/** A foto da ficha, por um endereço que logo vence: o guardado abriria para sempre. */
async function fotoPorUnsMinutos(
  { arquivos }: ContextoPublico,
  ambiente: string,
  { id, juntouFichas = [], fotoUrl = '' }: Funcionario,
): Promise<string | undefined> {
  const caminho = caminhoProtegidoDe(fotoUrl)
  const pastas = [id, ...juntouFichas].map(dela => `orgs/${ambiente}/funcionarios/${dela}/`)
  if (!pastas.some(pasta => caminho.startsWith(pasta))) return
  const guardada = await arquivos.ler(caminho).catch(() => null)
  return guardada ? arquivos.endereco(guardada, new Date(Date.now() + MINUTOS_DA_FOTO * 60_000)) : undefined
}

/** O que se diz a quem aponta o celular para um crachá. */
export default funcaoPublica({
  entrada: z.object({ orgId: z.string(), token: z.string() }),
  async executar({ orgId, token }, meios): Promise<CrachaConferido> {
    const conferidoEm = agoraEmISO()
    const destino = await destinoDoToken(meios, orgId, token)
    const cracha = destino && (await meios.banco.ler<CrachaEmitido>(caminhoDoCracha(destino.ambiente, destino.alvo)))
    if (!cracha) return { estado: 'inexistente', conferidoEm }
    const { impresso, funcionarioId, emissaoISO } = cracha
    const pessoa = await meios.banco.ler<Funcionario>(`orgs/${orgId}/funcionarios/${funcionarioId}`)
    const dia = hoje()
    const estado = estadoDoCracha(cracha, pessoa, dia)
    const { nome, funcao, empresa, cnv, cnvValidade } = impresso
    const semProvas = { estado, conferidoEm, nome, funcao, empresa, emitidoEm: emissaoISO }
    if (estado !== 'valido' || !pessoa) return semProvas
    const foto = await fotoPorUnsMinutos(meios, orgId, pessoa)
    return {
      ...semProvas,
      ...oQueMudou(impresso, pessoa, dia),
      ...(cnv && { cnv }),
      ...(cnvValidade && { cnvValidade }),
      ...(foto && { foto }),
    }
  },
})
