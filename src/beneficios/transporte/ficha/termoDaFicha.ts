import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import type { FichaAberta } from '@/cadastro/ficha/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import type { ReguaSindical } from '@/convencoes/regua/registro'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { hoje } from '@/data/calendario/fuso'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import { camadasDaPessoa } from '../../compraDeBeneficio'
import { disseDosVales } from '../../oQueFaltaDizer'
import { perfilEfetivoDaPessoa } from '../../perfis/perfis'
import { diasDeVtPelaEscala } from '../diasPelaEscala'
import { integracoesDaPessoa } from '../integracoes'
import { registrosDe } from '../valeTransporte'
import type { DadosDoTermoOpcaoVt } from './papelTermoOpcaoVt'
import { enderecoDaPessoa } from './rotaDoVale'

/** O termo de quem está na ficha aberta, com a rota e o posto como estão salvos. */
export function termoDaFicha(
  { parametros, postos, empresas, lotacaoGuardada }: FichaAberta,
  guardada: Funcionario,
  layout: IdentidadeVisual,
  baseLegal: BaseParaCalculo,
  regua: ReguaSindical | null,
): DadosDoTermoOpcaoVt {
  const dia = hoje()
  const mes = dia.slice(0, 7)
  const posto = postos.find(({ id }) => id === lotacaoGuardada?.postoId) ?? null
  // O desconto e os dias são os da compra do mês: a pessoa assina o que vai ver no holerite.
  const { politica } = camadasDaPessoa(guardada, parametros, { competencia: mes, posto, regua })
  return {
    empresa: empresas.find(({ id }) => id === empresaNoDia(guardada, dia)),
    layout,
    colaborador: guardada,
    // A caixa em que nunca se tocou não fica guardada como falsa: quem disse dos outros vales também disse deste.
    naoQuerOVale: !guardada.usaVT && disseDosVales(guardada),
    enderecoResidencial: enderecoDaPessoa(guardada),
    localTrabalho: posto?.nome,
    trechos: registrosDe(guardada.valeTransporte?.trechos),
    tabela: registrosDe(parametros.tarifasVT),
    integracoes: integracoesDaPessoa(parametros.integracoesVT ?? [], guardada, dia, baseLegal),
    diasPrevistos:
      guardada.valeTransporte?.diasMesOverride ||
      (lotacaoGuardada && diasDeVtPelaEscala(mes, lotacaoGuardada, calendarioDoPosto(posto, parametros))) ||
      perfilEfetivoDaPessoa(parametros, guardada, mes)?.diasMes,
    descontoPct: politica.vt?.descontoPct ?? parametros.vtDescontoPct,
    emitidoEm: new Date(),
  }
}
