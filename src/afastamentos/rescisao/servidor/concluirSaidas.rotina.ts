import { iguais } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { estaAtiva, SITUACAO_DESLIGADO } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { abrirMesaDoServidor, mudarComData } from '@/data/servidor/mesa'
import { emFatias } from '@/data/trabalho/emFatias'
import { noContratoDaSaida } from '@/folha/rescisao/noContratoDaSaida'
import { COLECAO_RESCISOES, contasDaRescisao, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { oQueMudouDepois } from '../depoisDaConfirmacao'
import { type MesaDaSaida, NADA_DESLIGADO, tirarDaEscalaEDoRelogio } from './escalaERelogio'
import { lerAcerto } from './lerAcerto'

async function concluir(mesa: MesaDaSaida, id: string): Promise<void> {
  const { t, raiz, funcionarioId } = mesa
  const rescisao = await t.ler<Rescisao>(`${raiz}/${COLECAO_RESCISOES}/${id}`)
  const ficha = await t.ler<Funcionario>(`${raiz}/funcionarios/${funcionarioId}`)
  if (!rescisao?.aConcluir || ficha?.rescisaoId !== id) return
  const desligados = await tirarDaEscalaEDoRelogio(mesa, rescisao.desligados)
  mudarComData(mesa, 'funcionarios', ficha, { status: SITUACAO_DESLIGADO })
  mudarComData(mesa, COLECAO_RESCISOES, rescisao, { aConcluir: false, desligados })
}

/** De quem se desligou pela ficha, sem termo, quando ainda lhe faltava o turno do último dia. */
async function concluirSemTermo(banco: Banco, ambiente: string, { de, antesDe }: { de: Dia; antesDe: Dia }) {
  const sairam = await banco.buscar<Funcionario>(`orgs/${ambiente}/funcionarios`, {
    filtros: [
      ['desligamentoEm', '>=', de],
      ['desligamentoEm', '<', antesDe],
    ],
  })
  const semTermo = (ficha: Funcionario | null) => !!ficha && !estaAtiva(ficha) && !ficha.rescisaoId
  for (const { id: funcionarioId } of sairam.filter(semTermo))
    await banco.transacao(async t => {
      const mesa = { ...abrirMesaDoServidor(t, ambiente), funcionarioId }
      if (semTermo(await t.ler<Funcionario>(`${mesa.raiz}/funcionarios/${funcionarioId}`)))
        await tirarDaEscalaEDoRelogio(mesa, NADA_DESLIGADO)
    })
}

const DIAS_DEPOIS_DA_SAIDA = 60

/** A que já não tem conta por pagar ainda se revê enquanto podem chegar batidas e aumentos, mas não para sempre. */
const aindaSeRefaz = (rescisao: Rescisao): boolean =>
  contasDaRescisao(rescisao).some(({ situacao }) => situacao === 'Pendente') ||
  rescisao.dtDeslig >= somarDias(hoje(), -DIAS_DEPOIS_DA_SAIDA)

/** Diz na rescisão o que o termo daria hoje: por pagar, refaz-se; paga, a diferença acerta-se à parte. */
async function reverOTermo(
  banco: Banco,
  raiz: string,
  { id, funcionarioId, dtDeslig }: Rescisao,
  base: BaseParaCalculo,
) {
  const leitura = await lerAcerto(banco, raiz, funcionarioId, dtDeslig)
  const [ficha] = leitura.registros.funcionarios
  if (!ficha) return
  const func = noContratoDaSaida(ficha, dtDeslig)
  await banco.transacao(async t => {
    const rescisao = await t.ler<Rescisao>(`${raiz}/${COLECAO_RESCISOES}/${id}`)
    if (rescisao?.situacao !== 'confirmada') return
    const mudouDepois = oQueMudouDepois(rescisao, { ...leitura, func, hoje: hoje() }, base)
    if (!iguais(mudouDepois, rescisao.mudouDepois ?? null))
      mudarComData({ t, raiz }, COLECAO_RESCISOES, rescisao, { mudouDepois })
  })
}

/** Depois das oito: quem fez o último plantão à noite ainda bate a saída de manhã. */
export default rotinaPorAmbiente({
  quando: '30 8 * * *',
  async executar({ ambiente, marcada, ultimaFeita }, { banco }) {
    // A manhã que o servidor perdeu faz-se de madrugada: quem saiu depois dela ainda pode estar no último plantão.
    const dia = diaNoFuso(marcada)
    const raiz = `orgs/${ambiente}`
    const confirmadas = await banco.buscar<Rescisao>(`${raiz}/${COLECAO_RESCISOES}`, {
      filtros: [['situacao', '==', 'confirmada']],
    })
    const baseLegal = await baseDoAmbiente(banco, ambiente)
    const falhas: unknown[] = []
    // As de dois meses, também já pagas, e a esta hora toda a gente trabalha.
    await emFatias(
      confirmadas.filter(aindaSeRefaz),
      rescisao => reverOTermo(banco, raiz, rescisao, baseLegal).catch(falha => void falhas.push(falha)),
      { semPressa: true },
    )
    for (const { id, funcionarioId, dtDeslig, aConcluir } of confirmadas)
      if (aConcluir && dtDeslig < dia)
        await banco.transacao(t => concluir({ ...abrirMesaDoServidor(t, ambiente), funcionarioId }, id))
    const feita = diaNoFuso((await ultimaFeita()) ?? marcada)
    await concluirSemTermo(banco, ambiente, { de: somarDias(feita, -1), antesDe: dia })
    // Uma conta que não se refez não segura a saída de ninguém, mas tem de se saber.
    if (falhas.length) throw falhas[0]
  },
})
