import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Instrumento, Sindicato, VersaoDoInstrumento } from '@/convencoes/instrumentos'
import { type Cadastros, quadroDeHoje } from '@/convencoes/sindicatos/cadastros'
import {
  diferencasDeAntesDoReajuste,
  diferencasDeQuemSaiu,
} from '@/convencoes/sindicatos/reajuste/diferencasDeAntesDoReajuste'
import { calculadoraDoReajuste, versaoDoReajuste } from '@/convencoes/sindicatos/reajuste/linhasDoReajuste'
import { registrarReajuste } from '@/convencoes/sindicatos/reajuste/registrarReajuste'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import type { Lotacao, Posto, RiscoDoPosto } from '@/escalas/tipos'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { Vida } from './paraTestes'

type Casa = Vida['casa']

async function lerCadastros({ banco, raiz, ler }: Casa): Promise<Cadastros> {
  const lotacoes = await ler<Lotacao>('escalas')
  return {
    hoje: hoje(),
    config: { ...PARAMETROS_DO_DP_PADRAO, ...(await banco.ler<Partial<ParametrosDoDp>>(`${raiz}/config/dp`)) },
    regua: { sindicatos: await ler<Sindicato>('sindicatos'), instrumentos: await ler<Instrumento>('instrumentos') },
    convencoes: await banco.buscar<ConvencaoDaBiblioteca>('convencoes'),
    empresas: await ler<Empresa>('empresas'),
    pessoas: await ler<Funcionario>('funcionarios'),
    postos: mapaPorId(await ler<Posto>('postos')),
    lotacoes: lotacaoAtivaPorPessoa(lotacoes),
    todasAsLotacoes: agruparPor(lotacoes, ({ funcionarioId }) => funcionarioId),
  }
}

/** A versão nova da convenção, e "Registrar o reajuste" de todos os que entram. Responde o que a prévia disse de cada um. */
export async function assinarOAcordo(casa: Casa, instrumentoId: string, versoes: VersaoDoInstrumento[]) {
  await casa.gravar(`instrumentos/${instrumentoId}`, { versoes })
  const cadastros = await lerCadastros(casa)
  const instrumento = cadastros.regua.instrumentos.find(({ id }) => id === instrumentoId)!
  const versao = versaoDoReajuste(instrumento, hoje())!
  const calcular = calculadoraDoReajuste(cadastros, instrumento, versao)
  const linhas = quadroDeHoje(cadastros).flatMap(ficha => calcular(ficha) ?? [])
  await registrarReajuste(
    linhas.filter(({ situacao }) => situacao === 'entra'),
    calcular,
    hoje(),
  )
  await casa.servidor.gatilhos.esperar()

  const depois = await lerCadastros(casa)
  const riscos = { riscos: mapaPorId(await casa.ler<RiscoDoPosto>('postos_risco')), baseLegal: fonteDaBase() }
  const confirmadas = (await casa.ler<Rescisao>('rescisoes')).filter(({ situacao }) => situacao === 'confirmada')
  return {
    linhas,
    aMao: diferencasDeAntesDoReajuste(depois, riscos, instrumento, versao),
    sairam: diferencasDeQuemSaiu(depois, { ...riscos, confirmadas }, instrumento, versao),
  }
}
