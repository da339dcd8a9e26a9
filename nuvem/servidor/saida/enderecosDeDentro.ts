/*
 * Tells whether a literal IP address belongs to the public internet. IPv4 passes unless a reserved
 * range holds it; IPv6 passes only inside one range, minus its reserved parts. Either way, an
 * address of this machine's own interfaces is refused.
 */
import { BlockList, isIP } from 'node:net'
import { networkInterfaces } from 'node:os'

const lista = (familia: 'ipv4' | 'ipv6', redes: readonly string[]): BlockList => {
  const feita = new BlockList()
  for (const rede of redes) {
    const [inicio = '', bits] = rede.split('/')
    feita.addSubnet(inicio, Number(bits), familia)
  }
  return feita
}

const IPV4_RESERVADOS = lista('ipv4', [
  '0.0.0.0/8',
  '10.0.0.0/8',
  '100.64.0.0/10',
  '127.0.0.0/8',
  '169.254.0.0/16',
  '172.16.0.0/12',
  '192.0.0.0/24',
  '192.0.2.0/24',
  '192.88.99.0/24',
  '192.168.0.0/16',
  '198.18.0.0/15',
  '198.51.100.0/24',
  '203.0.113.0/24',
  '224.0.0.0/3',
])

// No IPv6 só esta faixa é da internet; dentro dela, os túneis levam a qualquer IPv4.
const IPV6_DA_INTERNET = lista('ipv6', ['2000::/3'])
const IPV6_RESERVADOS = lista('ipv6', ['2001::/23', '2001:db8::/32', '2002::/16', '3fff::/20'])

/** Comparados como números: o mesmo IPv6 se escreve de muitas maneiras. */
function ehDestaMaquina(ip: string, familia: 'ipv4' | 'ipv6'): boolean {
  // Built anew on each call, so an interface that came up since the last one counts too.
  const daqui = new BlockList()
  for (const { address, family } of Object.values(networkInterfaces()).flatMap(placa => placa ?? []))
    daqui.addAddress(address, family === 'IPv4' ? 'ipv4' : 'ipv6')
  return daqui.check(ip, familia)
}

export function ehDaInternet(ip: string): boolean {
  const familia = isIP(ip) === 4 ? 'ipv4' : 'ipv6'
  const publico =
    familia === 'ipv4'
      ? !IPV4_RESERVADOS.check(ip, familia)
      : IPV6_DA_INTERNET.check(ip, familia) && !IPV6_RESERVADOS.check(ip, familia)
  return publico && !ehDestaMaquina(ip, familia)
}
