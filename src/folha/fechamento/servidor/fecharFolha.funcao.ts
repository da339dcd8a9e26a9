/*
 * Closes a month's payroll inside one transaction: it reads the month again, recalculates it and
 * runs a chain of refusals, with the writes left to the end so that a refusal leaves nothing half
 * done. The caller sends no amounts, only a signature per person and the keys of the caveats
 * accepted, and both are held against what the server has just calculated. A changed account
 * refuses the closing, unless the change belongs to someone who moved between companies; that one
 * becomes a caveat to accept.
 */
import { proximaTarefa } from '@nuvem/cliente/tarefas'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { z } from 'zod'
import { ehMes } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { pluralizar } from '@/data/texto/basico'
import { emFatias } from '@/data/trabalho/emFatias'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { conferirLimites } from '@/sessao/servidor/limites'
import { somasFecham } from '../../calculo/resultado'
import { calcularMesEmLinhas } from '../../calculo/servidor/calcularMesEmLinhas'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { lerAcertos } from '../../diferencas/servidor/conferirDiferencas'
import { fechaAFolha } from '../../direitos'
import { FOLHA_COM_LINHAS } from '../../folhaFechada'
import { checkupDoMes } from '../../previa/checkupDoMes'
import { validarDiaDaFolha } from '../diaDoPagamento'
import type { LinhaAFechar } from '../montarFolhaFechada'
import {
  assinaturaDaLinha,
  corpoDoFechamento,
  linhaAFechar,
  type PlanoDoFechamento,
  planoDoFechamento,
} from '../planoDoFechamento'
import { MINIMO_LETRAS_DO_MOTIVO, versaoAntesDaReabertura } from '../reabertura'
import {
  JA_FECHADA,
  jaEstaFechada,
  primeirosNomes,
  travaDaDiferencaSalarial,
  travaDaEmpresa,
  travaDasHorasDasFerias,
  travaDoAfastamento,
  travaDoQueSeDevolveu,
} from '../travasDoFechamento'
import { anotarNoMes, guardarVersao, quemAssina, vigiarOMes } from './guardar'
import { comecarALeitura } from './quemMudou'
import {
  exigirQueAsViu,
  jaPagosPorOutra,
  mudaramDeEmpresa,
  ressalvaDaReabertaDeOutra,
  ressalvaDeQuemMudou,
  ressalvaDosJaPagos,
} from './quemMudouDeEmpresa'
import { ressalvaDeQuemTinhaDuasFichas } from './quemTinhaDuasFichas'
import { ressalvasDoServidor } from './ressalvasDoServidor'

/**
 * empresaId has to be sent but may be null, which means the month of all the companies together.
 * assinatura maps each funcionarioId to the signature of the line the caller saw.
 */
const entrada = z.object({
  competencia: z.string().refine(ehMes),
  empresaId: umId.nullable(),
  pagamentoEm: z.string().max(40).nullish(),
  motivoAntecipado: z.string().max(2_000).nullish(),
  /** Ao fechar de novo, só estas se recalculam; sem a lista, todas. */
  escolhidos: z.array(umId).nullish(),
  /** As chaves das ressalvas que quem fecha aceitou. */
  ressalvas: z.array(z.string()).max(100),
  assinatura: z.record(z.string(), z.string()),
})

type Pedido = z.output<typeof entrada>

/**
 * Null lets the closing go on. A finished period needs nothing more; an early one needs both the
 * Admin role and a reason long enough once outer spaces are trimmed. Any other kind of period is
 * refused with its own text, whatever the role or reason.
 */
function travaDoPeriodo({ periodo }: PlanoDoFechamento, { motivoAntecipado }: Pedido, ator: Ator): string | null {
  if (periodo.tipo === 'encerrado') return null
  const explicou = (motivoAntecipado?.trim().length ?? 0) >= MINIMO_LETRAS_DO_MOTIVO
  return periodo.tipo === 'antecipado' && explicou && temPapel(ator, 'Admin') ? null : periodo.texto
}

/** Ao fechar de novo só para as marcadas, as outras ficam com o que receberam: não há conta nova que aceitar. */
const ficaComoPaga = ({ escolhidos, pagas }: PlanoDoFechamento, funcionarioId: string): boolean =>
  !!escolhidos && !escolhidos.has(funcionarioId) && pagas.has(funcionarioId)

/**
 * Someone missing from vistas compares as undefined, so a person who joined the payroll after the
 * preview counts as changed too.
 */
const queMudaram = (linhas: readonly LinhaAFechar[], vistas: Pedido['assinatura']) =>
  linhas.filter(linha => vistas[linha.funcionarioId] !== assinaturaDaLinha(linha))

/**
 * Checks both directions. With Ana and Bia signed and Ana and Caio in the new account, Caio
 * arrives in mudaram and Bia is found in sairam. People in jaPagos are not reported as gone, since
 * they get a caveat of their own.
 */
function conferirAssinatura(
  { contexto }: PlanoDoFechamento,
  linhas: readonly LinhaAFechar[],
  mudaram: readonly LinhaAFechar[],
  vistas: Pedido['assinatura'],
  jaPagos: ReadonlySet<string>,
) {
  const naConta = new Set(linhas.map(({ funcionarioId }) => funcionarioId))
  const sairam = Object.keys(vistas).filter(visto => !naConta.has(visto) && !jaPagos.has(visto))
  // O nome de quem saiu só se diz se a pessoa é desta empresa: os ids vêm de fora.
  const daEmpresa = new Map(contexto.funcionarios.map(ficha => [ficha.id, ficha.nome]))
  const nomes = [
    ...mudaram.map(linha => linha.funcionarioNome),
    ...sairam.map(quem => daEmpresa.get(quem) ?? 'alguém que saiu da folha'),
  ]
  if (!nomes.length) return
  throw recusa(
    `A conta de ${primeirosNomes(nomes)} mudou desde que você a viu. Nada foi fechado: confira a Prévia e feche de novo.`,
    { mudaram: [...mudaram.map(linha => linha.funcionarioId), ...sairam] },
  )
}

/** Refaz no servidor a conta que a Prévia mostrou e a congela: a versão, as linhas e o cabeçalho num commit só. */
export default funcao({
  entrada,
  quem: fechaAFolha,
  async executar(pedido, contexto) {
    const { banco, ator, trabalhos } = contexto
    const { competencia, empresaId } = pedido
    const ambiente = ator.orgId

    const fechada = await banco.transacao(async t => {
      // Taken before the month is read, so that a change landing while the account is being
      // calculated falls after this mark. Taken later, the mark would cover data the account never
      // saw.
      const leitura = await comecarALeitura(banco, ambiente)
      await vigiarOMes(t, ambiente, competencia)
      const doMes = await lerMesDaFolha(banco, ambiente, { competencia, empresaId, hoje: hoje() })
      const empresas = doMes.empresas.map(empresa => empresa.id)
      await conferirLimites(contexto, { empresa: empresaId ?? empresas })
      recusarSe(!!empresaId && !empresas.includes(empresaId) && 'Esta empresa não existe mais.')
      const plano = planoDoFechamento(doMes, pedido.escolhidos)
      // The first text found wins: already closed, then the period, then the company.
      recusarSe((jaEstaFechada(doMes) && JA_FECHADA) || travaDoPeriodo(plano, pedido, ator) || travaDaEmpresa(doMes))
      const pagamento = validarDiaDaFolha(pedido.pagamentoEm, competencia, plano.anterior, doMes.hoje)
      recusarSe(pagamento.erro)

      const mes = await calcularMesEmLinhas(doMes, trabalhos, ambiente)
      // Um mês de milhares de pessoas não se confere e grava de um fôlego: entre as partes, a vez é dos outros.
      await proximaTarefa()
      const { pode, motivo, ressalvas: doCheckup } = await checkupDoMes(doMes, mes)
      recusarSe(!pode && `Não dá para fechar: ${motivo}`)
      recusarSe(travaDoAfastamento(plano, mes.pessoas, atorPode(ator, 'folhaRefazerAfastamento')))
      // Settlements matter only when closing again. On a first closing this stays empty, and the
      // three checks that begin with acertos let it pass.
      const acertos = plano.anterior && (await lerAcertos(t, ambiente, competencia))
      recusarSe(acertos && travaDaDiferencaSalarial(plano, mes.pessoas, acertos))
      const jaPagos = jaPagosPorOutra(plano, Object.keys(pedido.assinatura), ator)
      await proximaTarefa()
      const linhas = await emFatias(mes.pessoas, pessoa => linhaAFechar(plano, pessoa))
      recusarSe(acertos && travaDasHorasDasFerias(plano, linhas, acertos))
      recusarSe(acertos && travaDoQueSeDevolveu(plano, linhas, acertos))
      const tortas = linhas.filter(({ r }) => !somasFecham(r)).map(linha => linha.funcionarioNome)
      recusarSe(tortas.length > 0 && `Não dá para fechar: as somas de ${primeirosNomes(tortas)} não batem.`)
      const mudaram = queMudaram(linhas, pedido.assinatura)
      const semAsVer = mudaramDeEmpresa(doMes, mudaram, ator)
      // Compares by reference, so mudaramDeEmpresa has to hand back the same line objects it
      // received; copies would be refused here as well as listed as caveats.
      const porExplicar = mudaram.filter(linha => !semAsVer.includes(linha))
      const foraDaConta = new Set(jaPagos.map(ficha => ficha.id))
      conferirAssinatura(plano, linhas, porExplicar, pedido.assinatura, foraDaConta)
      // Whoever keeps the paid line stays in linhas but raises no server caveats. If Ana and Bia
      // were paid and only Ana is marked, Bia is left out here.
      const aPagar = mes.pessoas.filter(({ func }) => !ficaComoPaga(plano, func.id))
      const ressalvas = [
        ...doCheckup,
        ...ressalvaDeQuemMudou(semAsVer.filter(({ funcionarioId }) => !ficaComoPaga(plano, funcionarioId))),
        ...ressalvaDosJaPagos(jaPagos),
        ...ressalvaDaReabertaDeOutra(plano, linhas),
        ...ressalvaDeQuemTinhaDuasFichas(plano, linhas),
        ...(await ressalvasDoServidor(banco, ambiente, doMes, aPagar)),
      ]
      // Has to come after the whole list is put together: a caveat added below would be stored
      // without having been compared with the accepted keys.
      exigirQueAsViu(ressalvas, pedido.ressalvas)

      await proximaTarefa()
      const por = quemAssina(ator)
      const em = agoraEmISO()
      // The order matters: the later fields replace those of the request. The accepted keys give
      // way to the full caveats, and the typed day to the validated one, so "5/4/2026" is stored
      // as "2026-04-05".
      const ato = { ...pedido, por, em, ressalvas, pagamentoEm: pagamento.iso }
      // When only some people are recalculated, the other lines come from an earlier account, so
      // this reading cannot vouch for the whole sheet and null is stored.
      const corpo = { ...corpoDoFechamento(plano, linhas, ato), leituraDaConta: plano.escolhidos ? null : leitura }
      // Keeps the sheet as it stood in plano.anterior, in the same transaction that writes over
      // its id just below.
      await guardarVersao(t, ambiente, versaoAntesDaReabertura(plano.anterior, plano.id, por, em))
      await gravarComLinhas(t, ambiente, FOLHA_COM_LINHAS, plano.id, corpo)
      const quantas = pluralizar(corpo.linhas.length, 'pessoa', 'pessoas')
      anotarNoMes(t, ator, plano.id, `${plano.anterior ? 'Fechada de novo' : 'Fechada'} com ${quantas}`)
      return { id: plano.id, ...corpo }
    })
    const { totalLiquidoCentavos, totalCustoCentavos, apuradoAte } = fechada
    return { id: fechada.id, pessoas: fechada.linhas.length, totalLiquidoCentavos, totalCustoCentavos, apuradoAte }
  },
})
