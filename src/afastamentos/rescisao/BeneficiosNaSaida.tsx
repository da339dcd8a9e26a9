import { useEffect } from 'react'
import { avisosDaRescisao, contasDaPessoa } from '@/beneficios/contaCorrente/avisosDaRescisao'
import { doMesmoContrato, empresasDeAntes } from '@/beneficios/contaCorrente/contratoDaConta'
import { useExtratosDaPessoa } from '@/beneficios/contaCorrente/useApuracoes'
import { usePedidos } from '@/beneficios/pedidos/usePedidos'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, mesAnterior } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { emLista, primeiroNome } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import type { PessoaDaPrevia } from '@/folha/calculo/pessoaDaPrevia'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'
import { buscaDosCartoes, cartoesDeQuemNaoEntrou, saldosDosCartoesNaSaida } from './saldosDosCartoes'

function useVeAContaCorrente(): boolean {
  const { role, permissoes, isSuperAdmin } = useAuth()
  return podeAbrir(role, 'beneficios-conta-corrente', permissoes, isSuperAdmin)
}

/** Sem ver uma das empresas em que a pessoa ainda estava em `desde`, o que se lê dos cartões dela é só parte. */
function useVeSoParte(ficha: Funcionario, mes: Mes, desde: Dia = ''): boolean {
  const { ator } = useAuth()
  const empresasAnteriores = ficha.empresasAnteriores?.filter(({ ultimoDia }) => ultimoDia >= desde)
  return !!ator && empresasDeAntes({ ...ficha, empresasAnteriores }, mes).some(id => !alcancaEmpresa(ator, id))
}

const Linhas = ({ linhas }: { linhas: readonly { chave: string; texto: string }[] }) =>
  linhas.map(({ chave, texto }) => <p key={chave}>• {texto}</p>)

/** De quem se transferiu, também o que ficou na empresa de antes: nenhum pedido dela o acerta mais. */
export function ContaCorrenteNaSaida({ func, mesDaSaida }: { func: Funcionario; mesDaSaida: Mes }) {
  const funcionarioId = func.id
  const ve = useVeAContaCorrente()
  const veSoParte = useVeSoParte(func, mesDaSaida)
  const extratos = useExtratosDaPessoa(ve ? funcionarioId : null)
  const pedidos = usePedidos(extratos.data.length ? [] : null, funcionarioId)
  // O que uma empresa carregou pela outra pareceria, sozinho, ter sobrado no cartão.
  if (extratos.erro || pedidos.erro || (ve && veSoParte))
    return (
      <Aviso>Não foi possível ler a conta corrente de benefícios — confira o saldo antes de fechar o acerto.</Aviso>
    )
  const contas = contasDaPessoa(
    { funcionarioId },
    doMesmoContrato(extratos.data, func, mesDaSaida),
    doMesmoContrato(pedidos.data, func, mesDaSaida),
  )
  const linhas = avisosDaRescisao(contas)
  if (extratos.carregando || pedidos.carregando || !linhas.length) return null
  return (
    <Aviso>
      <b>Conta corrente de benefícios</b>
      <Linhas linhas={linhas} />
      Estes valores não estão no termo acima — confira com o contador antes de fechar o acerto.
    </Aviso>
  )
}

/** O que se carregou antes de se saber que a pessoa não vinha. */
export function CartoesDeQuemNaoEntrou({ func: { id, nome, admissao = '' } }: { func: Funcionario }) {
  const { data, erro } = usePedidos(useVeAContaCorrente() ? buscaDosCartoes(admissao.slice(0, 7)) : null, id)
  const cartoes = cartoesDeQuemNaoEntrou(id, data)
  if (erro) return <Aviso>Não foi possível ler os pedidos de benefícios: confira se já se carregou algum cartão.</Aviso>
  if (!cartoes.length) return null
  return (
    <Aviso>
      {primeiroNome(nome)} não chegou a entrar, e já se carregou: {emLista(cartoes)}. Bloqueie o cartão e peça o crédito
      de volta à operadora.
    </Aviso>
  )
}

interface PropsDosCartoes {
  /** Com todos os contratos: o que se comprou para o seguinte não sobrou deste. */
  ficha: Funcionario
  linha: PessoaDaPrevia
  competencia: Mes
  descontoVT: number
  aoMudarDescontoVT: (centavos: number) => void
}

export function QuadroDosCartoesNaSaida({ ficha, linha, competencia, descontoVT, aoMudarDescontoVT }: PropsDosCartoes) {
  const ve = useVeAContaCorrente()
  const { data, carregando, erro } = usePedidos(ve ? buscaDosCartoes(competencia) : null, linha.func.id)
  // O cartão de um mês já se carrega no anterior.
  const veSoParte = useVeSoParte(ficha, competencia, `${mesAnterior(competencia)}-01`)
  const falta = ve && veSoParte
  const linhas = saldosDosCartoesNaSaida({
    funcionarioId: linha.func.id,
    mesDaSaida: competencia,
    // Também os da empresa de antes: quem se transferiu leva o cartão que ela carregou.
    pedidos: doMesmoContrato(data, ficha, competencia),
    devido: linha.beneficios,
    semPonto: !linha.apuracao.apuravel,
  })
  const sobra = somaDe(linhas, ({ tipo, sobraCentavos }) => (tipo === 'vt-pergunta' ? sobraCentavos : 0))
  // Quem refaz o termo sem ver os pedidos fica com o desconto que outra pessoa marcou.
  const leu = ve && !carregando && !erro && !falta
  useEffect(() => {
    if (leu && descontoVT > 0 && descontoVT !== sobra) aoMudarDescontoVT(sobra)
  }, [leu, descontoVT, sobra, aoMudarDescontoVT])
  if (erro || falta)
    return <Aviso>Não foi possível ler os pedidos de benefícios — confira o saldo dos cartões antes do acerto.</Aviso>
  if (!leu || !linhas.length) return null
  const operadoras = [...new Set(linhas.flatMap(({ operadora }) => operadora || []))].join(', ')
  return (
    <div data-saldo-do-cartao>
      <Aviso gravidade="info">
        <b>Saldo dos cartões no mês da saída</b>
        <Linhas linhas={linhas} />
        {sobra > 0 && (
          <LinhaDeMarcar
            checked={descontoVT > 0}
            aoMudar={marcou => aoMudarDescontoVT(marcou ? sobra : 0)}
            detalhe="Só marque com a resposta do advogado (P-10)."
          >
            Descontar no termo o VT carregado e não usado ({formatarCentavos(sobra)}).
          </LinhaDeMarcar>
        )}
        {operadoras && <p>Lembrete: bloqueie ou cancele o cartão desta pessoa na operadora ({operadoras}).</p>}
      </Aviso>
    </div>
  )
}
