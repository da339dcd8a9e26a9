/*
 * Shows how many apprentices there are against the minimum required, for the selected company or
 * for the whole group added together. It joins the people on the dashboard with the DP parameters,
 * hands both to cotaDeAprendizes, and turns the result into a meter, a tone and a footer. Nothing
 * is calculated until the registers and the parameters have both been read.
 */
import { GraduationCap } from 'lucide-react'
import { useParametrosDP } from '@/cadastro/parametros'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { pluralizar } from '@/data/texto/basico'
import { cotaDeAprendizes } from '@/folha/parametros/cotaDeAprendizes'
import { useEmpresa } from '@/sessao/empresa'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, SoDePerto, TextoApagado } from '../../quadro/moldura/linhas'
import { MedidorDoCartao } from '../../quadro/moldura/MedidorDoCartao'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'

const TITULO = 'Cota de aprendiz'

export function CartaoCotaDeAprendiz() {
  const { funcionarios, hoje, empresaDoRecorte, postos, leitura } = usePainel()
  const { empresasVisiveis } = useEmpresa()
  const parametros = useParametrosDP()
  // Parameters not yet loaded from the database count as loading, so the quota is not worked out
  // from a config that did not come from there.
  const estado = estadoDasLeituras(
    { carregando: !parametros.carregadoDoBanco, erro: parametros.erro },
    leituraDosCadastros({ postos, leitura }),
  )
  if (!funcionarios || estado.erro || estado.carregando)
    return <CartaoSemLeitura titulo={TITULO} icone={<GraduationCap />} leitura={estado} />
  // Active is decided again for today, replacing what the record itself says.
  const pessoas = funcionarios.map(ficha => ({ ...ficha, ativo: estaAtivaEm(ficha, hoje) }))
  const cota = cotaDeAprendizes({ cargos: parametros.config.cargos, pessoas, empresaId: empresaDoRecorte })
  const { baseContada, aprendizes, minimo, faltam, excedem, pessoasForaDaBase, cargosForaDaBase } = cota
  // With nobody in the base there is no quota to show, and the card disappears.
  if (!baseContada) return null
  // 3 apprentices of 5 required give 60; 7 of 5 stop at 100. A minimum of zero gives 100 instead
  // of a division by zero.
  const pct = minimo ? Math.min(100, Math.round((aprendizes / minimo) * 100)) : 100
  // A shortage comes first; having too many only calls for attention.
  const tom = faltam ? 'ruim' : excedem ? 'atencao' : 'bom'
  // Counted only under a company filter: active people with no company on their record cannot be
  // matched to the one chosen, and the footer says how many they are.
  const semEmpresa = empresaDoRecorte ? pessoas.filter(({ ativo, empresaId }) => ativo && !empresaId).length : 0
  const nome = empresasVisiveis.find(({ id }) => id === empresaDoRecorte)?.nome ?? 'selecionado'
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<GraduationCap />}
      tom={tom}
      rodape={[
        empresaDoRecorte
          ? `estabelecimento ${nome}`
          : 'TODAS as empresas do grupo somadas — a cota é por estabelecimento, confira uma de cada vez',
        cota.base,
        semEmpresa > 0 && `${semEmpresa} colaborador(es) sem empresa na ficha ficaram FORA desta conta`,
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={{ para: '/app/funcionarios', texto: 'abrir o quadro' }}
    >
      <MedidorDoCartao
        pct={pct}
        rotulo={`${aprendizes} de ${minimo} exigidos`}
        apoio={`base de ${baseContada}`}
        tom={tom}
      />
      <SoDePerto>
        <LinhaDoCartao tom={tom}>{cota.frase}</LinhaDoCartao>
      </SoDePerto>
      {pessoasForaDaBase > 0 && (
        <SoDePerto>
          <LinhaDoCartao>
            <TextoApagado>
              Fora da base: {pluralizar(pessoasForaDaBase, 'pessoa', 'pessoas')} em {cargosForaDaBase.join(' · ')}
            </TextoApagado>
          </LinhaDoCartao>
        </SoDePerto>
      )}
    </MolduraDoCartao>
  )
}
