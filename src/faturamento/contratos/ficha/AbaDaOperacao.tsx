/*
 * Shows the operational side of a contract: its posts with the size of each team, the contracted
 * functions and material, the service orders and the plan card. Addresses come from
 * `enderecosDoContrato` and are matched by post id with the head counts already in `efetivo`.
 */
import { OrdensDoContrato } from '@/campo/ordens/OrdensDoContrato'
import type { OrdemServico } from '@/campo/ordens/ordemDeServico'
import { CartaoDoPlano } from '@/campo/plano/CartaoDoPlano'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { type EnderecoDeServico, enderecosDoContrato } from '@/escalas/cerca/enderecoDoPosto'
import { horarioDaFuncao } from '../horarioDaFuncao'
import { Linha, Lista, type PropsDaAba } from './pecas'

function textoDoEndereco({ endereco, fonte, aConferir }: EnderecoDeServico): string {
  // Covers a place for which no address was found in either source.
  if (!endereco) return 'Endereço não informado no contrato nem no posto'
  if (fonte !== 'posto') return endereco
  // An address taken from the post says so, and one suggested by the map asks to be checked; any
  // other source is shown bare.
  return `${endereco} (${aConferir ? 'sugerido pelo mapa — confira no posto' : 'do cadastro do posto'})`
}

/**
 * The head count waits for `equipeLida`, so an unread team isn't shown as zero. After that, a
 * linked post with nobody shows '0 na equipe', and an address with no post says so instead.
 */
export const AbaDaOperacao = ({
  lido: { contrato, efetivo, equipeLida },
  cadastros,
  ordens,
}: PropsDaAba & { ordens: readonly OrdemServico[] }) => (
  <div className="grid items-start gap-4 *:min-w-0 lg:grid-cols-2">
    <Cartao>
      <CartaoTitulo>Postos e equipe</CartaoTitulo>
      <Lista vazio="Nenhum posto neste contrato.">
        {enderecosDoContrato(contrato, cadastros.postos).map((local, i) => (
          <Linha
            key={i}
            apoio={textoDoEndereco(local)}
            fim={
              local.postoId ? equipeLida && `${efetivo.porPosto.get(local.postoId) ?? 0} na equipe` : 'sem posto ligado'
            }
          >
            {local.rotulo || contrato.apelidoPosto || 'Posto'}
          </Linha>
        ))}
      </Lista>
    </Cartao>
    <Cartao>
      <CartaoTitulo>Funções contratadas</CartaoTitulo>
      <Lista vazio="Nenhuma função neste contrato.">
        {(contrato.funcoes ?? []).map((linha, i) => (
          <Linha key={i} apoio={horarioDaFuncao(linha) || 'Horário não informado'} fim={`${linha.quantidade}`}>
            {linha.funcao}
          </Linha>
        ))}
      </Lista>
      {contrato.material?.utiliza && (
        <p className="mt-3 text-sm text-slate-700">
          <span className="font-medium">Material:</span>{' '}
          {contrato.material.lista?.replaceAll('\n', ', ') || 'sem lista'}
        </p>
      )}
    </Cartao>
    <OrdensDoContrato contratoId={contrato.id} ordens={ordens} />
    <CartaoDoPlano contrato={contrato} clientes={cadastros.clientes} postos={cadastros.postos} />
  </div>
)
