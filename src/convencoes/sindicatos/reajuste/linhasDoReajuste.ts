import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { aplicarAliquota } from '@/data/texto/numeros'
import { type PedidoDeMudanca, registrarMudancaDeContrato } from '@/folha/contrato/registrarMudanca'
import { mudancasDoCampo, valeDesde } from '@/folha/contrato/vigenciaContratual'
import type { Instrumento, VersaoDoInstrumento } from '../../instrumentos'
import { pisoDaPessoa } from '../../pisosDaFolha'
import { daBiblioteca } from '../../regua/biblioteca'
import { regrasNaData } from '../../regua/chaves'
import { clausulasEfetivas } from '../../regua/clausulasEfetivas'
import { enquadrarPessoa, pedidoDaPessoa } from '../../regua/enquadrarPessoa'
import { casoNaRegua, criarMemoria } from '../../regua/reguaDaPessoa'
import { type Cadastros, postoDaLotacao } from '../cadastros'

export interface LinhaDoReajuste {
  id: string
  nome: string
  cargo: string
  situacao: 'entra' | 'sem-mudanca' | 'travada'
  atualCentavos: number
  novoCentavos: number
  /** O piso da tabela ficou acima do salário com o percentual. */
  peloPiso: boolean
  pedido: PedidoDeMudanca | null
  trava: string | null
}

/** A mais recente que já começou; sem nenhuma, a próxima. */
export function versaoDoReajuste({ versoes = [] }: Instrumento, hoje: Dia): VersaoDoInstrumento | null {
  const comReajuste = versoes
    .filter(
      ({ situacao, clausulas }) =>
        situacao === 'ativa' && (clausulas?.reajuste?.percentual || clausulas?.bibliotecaConvencaoId),
    )
    .sort((a, b) => a.vigenteDe.localeCompare(b.vigenteDe))
  return comReajuste.findLast(({ vigenteDe }) => vigenteDe <= hoje) ?? comReajuste[0] ?? null
}

interface Alcance {
  percentual: number
  pisoCentavos: number
}

/** O que a pessoa recebe deste instrumento: com as somas ligadas, o percentual e a tabela podem vir de outro. */
function alcanceNaPessoa(cadastros: Cadastros, instrumentoId: string, pessoa: Funcionario, data: Dia): Alcance | null {
  const { config, regua, convencoes } = cadastros
  const posto = postoDaLotacao(cadastros, pessoa.id)
  const regras = regrasNaData(config, data)
  const r = enquadrarPessoa({
    ...pedidoDaPessoa(regua, pessoa, posto),
    ...regras,
    data,
    funcoes: config.cargos,
    enquadramentoDeHoje: config,
  })
  const emVigor = clausulasEfetivas(r, regras.soma, convencoes)
  if (!emVigor) return null
  const { clausulas, soma, acordos } = emVigor
  function vemDele(tema: 'reajuste' | 'bibliotecaConvencaoId') {
    if (soma?.origem[tema] === 'convencao') return r.convencaoDeBase?.instrumento.id === instrumentoId
    return (acordos ? acordos.deQuem[tema] : r.instrumento)?.id === instrumentoId
  }
  const percentual = (vemDele('reajuste') && clausulas.reajuste?.percentual) || 0
  const comTabela = vemDele('bibliotecaConvencaoId') && daBiblioteca(convencoes, clausulas.bibliotecaConvencaoId)
  if (!percentual && !comTabela) return null
  const piso = comTabela ? pisoDaPessoa({ ...cadastros, competencia: data.slice(0, 7) }, pessoa, posto, emVigor) : null
  return { percentual, pisoCentavos: piso?.centavos ?? 0 }
}

function travaDaFicha(ficha: Funcionario, { vigenteDe }: VersaoDoInstrumento, hoje: Dia): string | null {
  if (vigenteDe > hoje) return `A versão só começa em ${diaBr(vigenteDe)}: registre a partir desse dia.`
  if (!ficha.salarioCentavos) return 'A ficha está sem salário.'
  if (ficha.admissao && ficha.admissao >= vigenteDe)
    return `Admissão em ${diaBr(ficha.admissao)}, já na vigência da versão: vale o salário contratado, que se corrige na ficha.`
  const depois = mudancasDoCampo(ficha, 'salarioCentavos').filter(
    mudanca => valeDesde(mudanca, 'salarioCentavos') >= vigenteDe,
  )
  const dissidio = depois.find(({ motivo }) => motivo === 'dissidio')
  if (dissidio) return `Já tem o reajuste desta versão, registrado em ${diaBr(dissidio.aPartirDe)}.`
  if (depois[0])
    return `O salário mudou em ${diaBr(depois[0].aPartirDe)}, já na vigência da versão: registre o reajuste na ficha.`
  // Duas mudanças do mesmo dia viram uma só, e a outra perderia o motivo e a data de efeito.
  return ficha.vigenciasContratuais?.some(({ aPartirDe }) => aPartirDe === hoje)
    ? 'A ficha já tem outra mudança de contrato hoje: registre o reajuste amanhã.'
    : null
}

/** O maior entre o salário com o percentual e o piso da tabela; nunca um corte. Nulo para quem a versão não alcança. */
export function calculadoraDoReajuste(cadastros: Cadastros, instrumento: Instrumento, versao: VersaoDoInstrumento) {
  const { hoje } = cadastros
  const { vigenteDe, vigenteAte } = versao
  const data = [vigenteDe, hoje, vigenteAte].sort()[1]!
  const soEstaVersao = cadastros.regua.instrumentos.map(outro =>
    outro.id === instrumento.id ? { ...outro, versoes: [versao] } : outro,
  )
  const comAVersao = { ...cadastros, regua: { ...cadastros.regua, instrumentos: soEstaVersao } }
  const lembrar = criarMemoria<Alcance | null>()

  return (ficha: Funcionario): LinhaDoReajuste | null => {
    const { id, nome, cargo = '' } = ficha
    const alcance = lembrar(casoNaRegua(ficha, postoDaLotacao(cadastros, id)?.id, data), () =>
      alcanceNaPessoa(comAVersao, instrumento.id, ficha, data),
    )
    if (!alcance) return null
    const atualCentavos = ficha.salarioCentavos ?? 0
    const aumento =
      aplicarAliquota(atualCentavos, Math.round(Math.max(0, alcance.percentual) * 10_000), 'metade_para_cima') ?? 0
    const novoCentavos = Math.max(atualCentavos + aumento, alcance.pisoCentavos)
    const pedido: PedidoDeMudanca = {
      motivo: 'dissidio',
      motivoTexto: instrumento.nome,
      aPartirDe: hoje,
      dtEf: hoje > vigenteDe ? vigenteDe : null,
      novo: { salarioCentavos: novoCentavos },
    }
    const deFora = { id, nome, cargo, atualCentavos, novoCentavos: atualCentavos, peloPiso: false, pedido: null }
    if (atualCentavos && novoCentavos === atualCentavos) return { ...deFora, situacao: 'sem-mudanca', trava: null }
    const ensaio = registrarMudancaDeContrato(ficha, pedido, { em: hoje }, hoje)
    const trava = travaDaFicha(ficha, versao, hoje) ?? (ensaio.ok ? null : ensaio.erro)
    return trava
      ? { ...deFora, situacao: 'travada', trava }
      : { ...deFora, situacao: 'entra', trava, novoCentavos, pedido, peloPiso: novoCentavos > atualCentavos + aumento }
  }
}
