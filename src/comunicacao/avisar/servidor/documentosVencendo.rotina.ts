/*
 * Once a day, in each ambiente where the notice is switched on, this routine goes through the
 * staff records page by page and warns people whose watched documents are about to expire.
 * Freelancers and people not active on that day are skipped. For the rest, avisosDe turns a record
 * into zero or more notices, and avisarPessoa receives them one at a time. The notice id carries
 * document, validity, deadline and person, so a later run inside the same deadline builds the same
 * id.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { diasAteAValidade } from '@/cadastro/validades'
import { naoEhFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { primeiroNome } from '@/data/texto/basico'
import { type CanaisGuardados, DOCUMENTO_DOS_CANAIS, DOCUMENTOS_VIGIADOS, lerDocVencendo } from '../canais'
import type { AvisoDeDocumentoVencendo } from '../tipos'
import { avisarPessoa, type NovoAviso } from './avisarPessoa'

/**
 * Um aviso por pessoa, documento, validade e antecedência: renovado o documento, a conta recomeça. Vale o menor prazo a que já
 * se chegou, e não só o dia dele: o servidor podia estar desligado.
 */
function avisosDe(ficha: Funcionario, hoje: Dia, { documentos, antecedenciaDias }: AvisoDeDocumentoVencendo) {
  return documentos.flatMap((documento): NovoAviso[] => {
    const { campo, rotulo } = DOCUMENTOS_VIGIADOS[documento]
    const validade = ficha[campo]
    const dias = diasAteAValidade(validade, hoje)
    // Picks the smallest deadline only because the list runs from largest to smallest. With [30,
    // 15, 7], 20 days left gives 30, 6 gives 7, and 31 or -1 gives none.
    const prazo = antecedenciaDias.findLast(antecedencia => dias !== null && dias >= 0 && dias <= antecedencia)
    if (!validade || prazo === undefined) return []
    const nome = primeiroNome(ficha.nome)
    // Zero days is falsy, hence "vence hoje"; null has already left above.
    const vence = dias ? `vence em ${diaBr(validade)}` : 'vence hoje'
    return [
      {
        id: `${documento}-${validade.slice(0, 10)}-${prazo}-${ficha.id}`,
        aviso: 'pessoas.documento-vencendo',
        motivo: `documento:${documento}`,
        conteudo: {
          titulo: `${rotulo}: ${vence}`,
          texto: `Olá, ${nome}!\n\nO seu documento "${rotulo}" ${vence}. Procure o RH para renovar a tempo e continuar na escala.`,
          valores: [nome, rotulo, diaBr(validade)],
        },
      },
    ]
  })
}

export default rotinaPorAmbiente({
  quando: '20 8 * * *',
  async executar({ ambiente, marcada }, meios) {
    const { banco } = meios
    const ajuste = lerDocVencendo(await banco.ler<CanaisGuardados>(`orgs/${ambiente}/config/${DOCUMENTO_DOS_CANAIS}`))
    if (!ajuste.ativo) return
    // The day comes from the scheduled time, not from the clock at the moment of running.
    const hoje = diaNoFuso(marcada)
    for await (const fichas of banco.paginas<Funcionario>(`orgs/${ambiente}/funcionarios`))
      for (const ficha of fichas)
        if (naoEhFreelancer(ficha) && estaAtivaEm(ficha, hoje))
          for (const aviso of avisosDe(ficha, hoje, ajuste)) await avisarPessoa(meios, ambiente, ficha, aviso)
  },
})
