/*
 * Measures publishing 5,000 payslips against a server opened on a temporary folder, which the
 * client reaches over a WebSocket. `medir` signs in and binds the cloud, the environment and the
 * actor that the publishing code depends on. It then compares the real path, prepare plus publish,
 * with a bare hash-and-write loop, and after that measures the memory held. Each run takes its
 * items from `novoMes`, which moves the shared month on, so no run finds payslips left by another.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { memoriaEmUso } from '@ferramentas/medidas/memoria'
import { novoLote } from '@nuvem/cliente/banco'
import { criarNuvem, guardadorNaMemoria, type Nuvem, usarNuvem } from '@nuvem/cliente/nuvem'
import { WebSocket } from 'ws'
import { proximaCompetencia } from '@/data/calendario/dias'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { sha256Hex } from '@/data/texto/sha256'
import { abrirServidor } from '@/servidor'
import { ligarAmbiente } from '@/sessao/ambiente'
import { ligarAtor } from '@/sessao/atual'
import { montarAtor } from '@/sessao/permissoes/ator'
import { criarAmbiente } from '@/sessao/servidor/ambientes'
import { COLECAO_CONTRACHEQUES, idDoContracheque } from './contracheque'
import { contrachequeDeExemplo } from './contrachequeDeExemplo'
import { type ItemAPublicar, prepararPublicacaoDosContracheques, publicarContracheques } from './publicarContracheques'

const PESSOAS = 5_000
/**
 * Same slice as `POR_GRAVACAO` on the real path, so both sides write in equal portions: 5,000
 * makes 12 slices of 400 and one of 200.
 */
const POR_LOTE = 400

let competencia = '2020-01'

/** Sempre de um mês em que nada foi publicado. */
function novoMes(): ItemAPublicar[] {
  // `gravarAMao` builds its ids from this same variable, so it must receive the items of the
  // latest call.
  competencia = proximaCompetencia(competencia)
  const { extras, autenticidade, ...exemplo } = contrachequeDeExemplo(
    'mensal',
    { nome: 'Alfa', logo: null },
    competencia,
  )
  // Without a frozen origin the plan would count these under `semFechar` and publish none.
  const documento = { ...exemplo, origem: 'congelado' as const }
  return Array.from({ length: PESSOAS }, (_, i) => ({ funcionarioId: `p${i}`, empresaId: 'e', documento }))
}

const publicar = async (itens: readonly ItemAPublicar[], aoAvancar?: () => void) =>
  publicarContracheques(await prepararPublicacaoDosContracheques(itens), 'DP', [], aoAvancar)

async function gravarAMao({ banco }: Nuvem, itens: readonly ItemAPublicar[]): Promise<void> {
  for (let i = 0; i < itens.length; i += POR_LOTE) {
    const lote = novoLote(banco)
    for (const item of itens.slice(i, i + POR_LOTE)) {
      const hash = await sha256Hex(JSON.stringify(item.documento))
      const id = idDoContracheque(item.empresaId, competencia, 'mensal', item.funcionarioId)
      lote.gravar(docDoAmbiente(COLECAO_CONTRACHEQUES, id), { ...item, hash, competencia, tipo: 'mensal' })
    }
    await lote.confirmar()
  }
}

async function medirMemoria(): Promise<number> {
  const itens = novoMes()
  // Read once the items exist, so their own weight stays out of the difference.
  const usos = [memoriaEmUso()]
  await publicar(itens, () => usos.push(memoriaEmUso()))
  // Highest reading, taken before each slice and at the end, minus the starting one, per character
  // of JSON. The string is only built after the last reading, so it does not inflate it.
  return (Math.max(...usos, memoriaEmUso()) - usos[0]!) / JSON.stringify(itens).length
}

export const medir: Medir = async () => {
  const dados = mkdtempSync(join(tmpdir(), 'medidas-'))
  const servidor = await abrirServidor({ porta: 0, dados, registro: 'calado' })
  const guardados = { aparelho: guardadorNaMemoria(), sessao: guardadorNaMemoria() }
  const nuvem = criarNuvem({
    endereco: servidor.endereco,
    disco: null,
    guardados,
    criarSoquete: url => new WebSocket(url),
  })
  try {
    const orgId = 'medidas'
    const email = 'admin@medidas.example'
    const senha = 'senha das medidas'
    const { uid } = await criarAmbiente(servidor, { id: orgId, nome: 'Medidas' }, { nome: 'DP', email, senha })
    await nuvem.autenticacao.entrar(email, senha)
    usarNuvem(nuvem)
    ligarAmbiente(orgId)
    const conta = { uid, email, tipo: 'pessoa', daEquipe: false, funcionarioId: null } as const
    ligarAtor(montarAtor({ conta, orgId, perfil: { uid, nome: 'DP', role: 'Admin', ativo: true }, grupos: [] }))
    // `novoMes` runs inside both callbacks, so building the items costs both sides the same.
    const tempo = await comparar(
      3,
      () => publicar(novoMes()),
      () => gravarAMao(nuvem, novoMes()),
    )
    return [
      { nome: 'publicar 5.000 contracheques ÷ tirar o hash e gravar os mesmos em lotes', valor: tempo, limite: 3 },
      { nome: 'a memória que essa publicação prende ÷ o JSON deles', valor: await medirMemoria(), limite: 4 },
    ]
  } finally {
    // The folder goes last, once the client and the server that used it are closed.
    await nuvem.fechar()
    await servidor.fechar()
    rmSync(dados, { recursive: true, force: true })
  }
}
