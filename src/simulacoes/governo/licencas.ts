import { afastamentosParaOInss, lancamentoDaPassagem } from '@/afastamentos/afastamentosParaOInss'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { EscalaZerada } from '@/escalas/tipos'
import { type AcaoDaEscalaZerada, lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { daPessoa } from '../escalaEPonto'
import type { Ato, Casa } from '../salarios/escritorio'
import { fimDe, type Vida } from '../salarios/mundo'

/* As doenças compridas, os acidentes e as licenças-maternidade, que a folha paga e o governo tem de saber. */

const CODIGOS = { doenca: '03', acidente: '01', maternidade: '17' }

interface Papel {
  de: Dia
  ate: Dia
  sabe: Dia
}

export interface Licenca {
  porque: keyof typeof CODIGOS
  /** Um atestado muitas vezes segue-se a outro. */
  papeis: Papel[]
}

const DIAS: Record<Licenca['porque'], [de: number, ate: number]> = {
  doenca: [16, 60],
  acidente: [1, 30],
  maternidade: [120, 120],
}
const MAIOR_ATESTADO = 20

/** Fora das férias, e de quem não vai sair: a garantia no emprego é outra história. */
export function licencaDe(sorte: Sorteio, vida: Vida, { de, ate }: { de: Dia; ate: Dia }): Licenca | null {
  if (vida.saida || !sorte.chance(0.5)) return null
  const porque = sorte.um(['doenca', 'doenca', 'acidente', 'maternidade'] as const)
  const inicio = somarDias(de, sorte.inteiro(3, diasEntre(de, ate)! - 3))
  const fim = somarDias(inicio, sorte.inteiro(...DIAS[porque]) - 1)
  const noMeioDasFerias = vida.ferias.some(umas => somarDias(umas.inicio, -5) <= fim && inicio <= fimDe(umas))
  if (inicio < somarDias(vida.admissao, 5) || noMeioDasFerias) return null
  const papeis: Papel[] = []
  while ((papeis.at(-1)?.ate ?? '') < fim) {
    const comeca = papeis.length ? somarDias(papeis.at(-1)!.ate, 1) : inicio
    const acaba = porque === 'maternidade' ? fim : somarDias(comeca, sorte.inteiro(5, MAIOR_ATESTADO) - 1)
    const papel = { de: comeca, ate: [acaba, fim].sort()[0]! }
    papeis.push({ ...papel, sabe: somarDias(comeca, sorte.chance(0.8) ? sorte.inteiro(0, 3) : sorte.inteiro(4, 30)) })
  }
  return { porque, papeis }
}

/** Dos quinze primeiros dias de uma doença, o governo não quer saber. */
const DIAS_DA_EMPRESA = 15

/** O código do afastamento que o governo devia ter nesse dia, pelos papéis que o escritório já viu. */
export function afastamentoNoDia(licenca: Licenca | null, dia: Dia, hoje: Dia): string {
  const seguidos: { de: Dia; ate: Dia }[] = []
  for (const { de, ate, sabe } of licenca?.papeis ?? []) {
    const anterior = seguidos.at(-1)
    if (sabe > hoje) continue
    if (anterior && somarDias(anterior.ate, 1) === de) anterior.ate = ate
    else seguidos.push({ de, ate })
  }
  const doDia = seguidos.find(({ de, ate }) => de <= dia && dia <= ate)
  const curta = licenca?.porque === 'doenca' && doDia && diasEntre(doDia.de, doDia.ate)! < DIAS_DA_EMPRESA
  return doDia && !curta ? CODIGOS[licenca!.porque] : ''
}

const aceitar = async () => true

/** A aba Ausências: lança-se o papel, e passa-se ao INSS o que ela diz que já não é da empresa. */
export function atosDaLicenca(casa: Casa, id: string, { porque, papeis }: Licenca): Ato[] {
  const zerar = async (acao: AcaoDaEscalaZerada) => {
    const resposta = await lancarEscalaZerada(acao, aceitar)
    if (resposta?.pulados.length) throw new Error(`${id}: ${resposta.pulados[0]!.texto}`)
  }
  async function passarAoInss() {
    const detalhes = mapaPorId(await daPessoa<DetalheDaOcorrencia>(casa, 'ocorrencias_detalhe', id))
    const ocorrencias = await daPessoa<Ocorrencia>(casa, 'ocorrencias', id)
    const linhas = afastamentosParaOInss({
      ausencias: ocorrencias.map(dia => ({ ...detalhes.get(dia.id), ...dia })),
      periodos: await daPessoa<EscalaZerada>(casa, 'escalas_zeradas', id),
      ferias: await daPessoa<Ferias>(casa, 'ferias', id),
    })
    for (const linha of linhas) {
      const [acao] = lancamentoDaPassagem(linha, somarDias(linha.fim, 1), `inss-${id}-${linha.primeiroDoInss}`)
      await zerar(acao)
    }
  }
  const motivo = porque === 'acidente' ? 'acidente-trabalho' : 'atestado'
  return papeis.map(({ de, ate, sabe }) => ({
    dia: sabe,
    async fazer() {
      const grupoId = `${porque}-${id}-${de}`
      if (porque === 'maternidade') {
        const pedido = { inicio: de, fim: ate, motivo: 'maternidade' }
        return zerar({ acao: 'zerar', loteId: grupoId, funcionarioIds: [id], pedido })
      }
      await gravarDias(diasDoLancamento({ ...LANCAMENTO_EM_BRANCO, motivo, de, ate }, { funcionarioId: id, grupoId }))
      await casa.servidor.gatilhos.esperar()
      await passarAoInss()
    },
  }))
}
